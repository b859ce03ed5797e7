import type { Route, Routes } from '@angular/router';
import { AuthorizationGuardService } from '../../session/guards/authorization-guard.service';
import { BreadcrumbsSubPageGuardService } from '../../session/guards/breadcrumbs-sub-page-guard.service';
import { SelectDialogService } from '../../ui/forms/select-dialog.service';
import { InboxDetailsPageComponent } from '../inbox/inbox-details-page.component';
import { InboxPageComponent } from '../inbox/inbox-page.component';
import { ResponsibleGamingToolsService } from '../responsible-gaming-tools/responsible-gaming-tools.service';
import { BalanceAndBonusesComponent } from '../bonuses/balance/balance-and-bonuses.component';
import { MyDocumentsMobileComponent } from './documents/my-documents-mobile.component';
import { MyLimitsComponent } from './limits/my-limits.component';
import { ChangePasswordAndPinComponent } from './password/change-password-and-pin.component';
import { ChangePasswordComponent } from './password/change-password.component';
import { EditProfileComponent } from './profile/edit-profile.component';
import { EditProfileService } from './profile/edit-profile.service';
import { ProfileComponent } from './profile/profile.component';
import { ResponsibleGamingComponent } from './responsible-gaming/responsible-gaming.component';
import { SelfExclusionComponent } from './self-exclusion/self-exclusion.component';
import { SettingsComponent } from './settings.component';

const data = { subPage: 'settings' };
const guards = [AuthorizationGuardService, BreadcrumbsSubPageGuardService];

const page = (path: string, label: string, component: Route['component'], alias?: string): Routes => [
  { path, label, data, component },
  ...(alias ? [{ path: alias, redirectTo: path }] : []),
];

/** All settings pages are loaded together, so that switching between them needs no download. */
export const settingsRoutes: Routes = [
  {
    path: '',
    component: SettingsComponent,
    data,
    canActivate: guards,
    canActivateChild: guards,
    providers: [
      ResponsibleGamingToolsService,
      EditProfileService,
      { provide: SelectDialogService, useExisting: EditProfileService },
    ],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'profil' },
      ...page('profil', 'Profil', ProfileComponent, 'profile'),
      ...page('edytuj-profil', 'Edytuj profil', EditProfileComponent, 'edit-profile'),
      ...page('zmien-haslo', 'Zmień hasło', ChangePasswordComponent, 'change-password'),
      ...page('zmien-haslo-i-pin', 'Zmień hasło oraz PIN', ChangePasswordAndPinComponent, 'change-password-and-pin'),
      ...page('moje-dokumenty', 'Moje dokumenty', MyDocumentsMobileComponent, 'my-documents'),
      ...page('moje-documenty-mobile', 'Moje dokumenty', MyDocumentsMobileComponent, 'my-documents-mobile'),
      ...page('moje-limity', 'My limits', MyLimitsComponent, 'my-limits'),
      ...page('samowykluczenie', 'Samowykluczenie', SelfExclusionComponent, 'self-exclusion'),
      ...page('odpowiedzialna-gra', 'ustawienia odpowiedzialnej gry', ResponsibleGamingComponent, 'responsible-gaming'),
      ...page('saldo-i-bonusy', 'Saldo i Bonusy', BalanceAndBonusesComponent),
      ...page('skrzynka odbiorcza', 'skrzynka odbiorcza', InboxPageComponent, 'inbox'),
      ...page('skrzynka odbiorcza/:id', 'skrzynka odbiorcza', InboxDetailsPageComponent),
    ],
  },
];
