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

/** Ids of promotions with a meaning of their own; all higher ones are plain promotions. */
export const PromotionId = { WelcomePackage: 1, AdventCalendar: 2 } as const;

/** The operator's promotions that have all the fields that the screens need. */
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
  // Some promotions end at midnight, so the list is read again when the app returns.
  onAppResume(() => promotions.reload());
  return promotions;
}

/** Position of a promotion in the list. `id` is that position itself or a part of the promotion's `redirectionUrl`. */
export function findPromotion(promotions: readonly CmsPromotion[], id: string): number {
  if (/^-?\d+(\.\d+)?$/.test(id)) return Number(id);
  return promotions.findIndex(({ redirectionUrl }) => String(redirectionUrl ?? '').includes(id));
}

/**
 * Returns the address if a link may lead there out of the app, otherwise null. Only the operator's own pages are
 * allowed, never an Android package, and nothing at a terminal.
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
