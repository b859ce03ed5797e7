/*
 * Joins the base address of the user service with the path of each endpoint, once, when the module
 * is loaded. A later change to `environment` therefore has no effect on these addresses.
 */
import { environment } from '../../environments/environment';

/**
 * The paths are appended without a separator, so this base has to end in "/".
 */
const { userApi } = environment.gatewaysUrl;

/**
 * Each path ends in "/" as well. `as const` makes the entries read-only for the compiler,
 * including the nested ones; nothing is frozen at run time.
 */
export const userApiUrls = {
  registrationUrl: `${userApi}user/register/singlestep/`,
  TwoStepRegistrationUrl: `${userApi}user/register/basic/`,
  TwoStepRegistrationUrlStepTwo: `${userApi}user/register/personal/`,
  smsVerification: `${userApi}user/register/sms_verification/`,
  remindPasswordUrl: `${userApi}user/restore_password/`,
  selfExclusionsUrl: `${userApi}user/time_block/`,
  getDocumentsUrl: `${userApi}user/get_user_documents/`,
  uploadDocument: `${userApi}user/upload_document/`,
  cashvioLoginUrl: `${userApi}cashvio/terminal/login/`,
  cashvioDataUrl: `${userApi}cashvio/payment_data/`,
  infoUrl: `${userApi}user/info/`,
  checkSessionUrl: `${userApi}user/check-session/`,
  generalDataProtectionRegulation: {
    agreements: `${userApi}user/gdpr_agreements/`,
    confimation: `${userApi}user/gdpr_confirm/`,
  },
  acceptNewTermsUrl: `${userApi}user/accept_terms/`,
  checkExtraTerms: `${userApi}user/check_extra_statements/`,
  acceptExtraTerms: `${userApi}user/accept_extra_statements/`,
  promocodeUse: `${userApi}promocodes/use/`,
  login: `${userApi}user/login/`,
  logout: `${userApi}user/logout/`,
  parallelLimitsAccept: `${userApi}user/parallel_limits_accept/`,
  checkTwoFactorAuthentication: `${userApi}2fa/check_2fa_token/`,
} as const;
