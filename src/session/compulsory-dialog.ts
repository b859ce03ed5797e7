import { UserType } from '../records/account.enums';
import type { UserInfo } from '../records/session.model';

/** An account below another one has its terms accepted there. */
export const hasAcceptedTerms = (info: UserInfo): boolean => !info.accept_new_terms || !!info.parent_id;

/** What a player must do before anything else, one dialog at a time. Absent flags ask for nothing. */
export function compulsoryDialog(info: UserInfo): string | undefined {
  if (info.user_type === UserType.player && !hasAcceptedTerms(info)) return 'accept-new-terms';
  if (info.gdpr_agreements === false) return 'general-data-protection-regulation';
  if (info.has_limits === false) return 'responsible-gaming-set-limits';
  if (info.restore_password) return 'restart-password';
  if (info.parallel_limits_popup) return 'parallel-limits-modal';
  return undefined;
}
