import { inject } from '@angular/core';
import { map } from 'rxjs';
import type { CmsPromotion } from '../../core/content/documents';
import { AppTypeService } from '../../core/device/app-type.service';
import { onAppResume } from '../../core/live/on-app-resume';
import { isWebPage, ownPage } from '../../core/page/web-address';
import type { Reading } from '../../core/requests/loaded';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { readingTexts } from '../page/reading-texts';

/** Ids of promotions that need special treatment. All others are ordinary promotions. */
export const PromotionId = { WelcomePackage: 1, AdventCalendar: 2 } as const;

/** Loads the operator's promotions and leaves out incomplete ones. */
export function readPromotions(): Reading<readonly CmsPromotion[]> {
  const { appTypeForCmsJson } = inject(AppTypeService);
  const required = ['title', 'description', ...(appTypeForCmsJson === 'web' ? [] : ['mobileDescription'])];
  const hasMinimumRequiredFields = (promotion: CmsPromotion) => {
    const isWhole = required.every((field) => field in promotion);
    if (!isWhole) console.warn('do not have required fields');
    return isWhole;
  };
  const promotions = readingTexts((cmsService) =>
    cmsService.getPromotions().pipe(map((all) => all.filter(hasMinimumRequiredFields))),
  );
  // Some promotions end at midnight, so the list is reloaded when the player returns to the app.
  onAppResume(() => promotions.reload());
  return promotions;
}

/**
 * Returns the position of a promotion in the list. `id` is either that position or a part of the promotion's
 * `redirectionUrl`.
 */
export function findPromotion(promotions: readonly CmsPromotion[], id: string): number {
  if (/^-?\d+(\.\d+)?$/.test(id)) return Number(id);
  return promotions.findIndex(({ redirectionUrl }) => String(redirectionUrl ?? '').includes(id));
}

/**
 * Returns the address if it is one of the operator's pages, otherwise null. Android packages are refused, and so is
 * every address at a terminal.
 */
export const safeWayOut = (address: string | null, isTerminal = config.app === AppType.terminal): string | null =>
  isTerminal || !isWebPage(address) || /\.apk/i.test(decodeSafely(address)) ? null : ownPage(address);

function decodeSafely(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}
