import { BarcodeType, BetCopyTypes, DatePrintingOptions } from '../records/shop.enums';
import { eBetslipFormat, taxTypePresentation } from '../records/betslip.enums';
import { hasImitatedDevices } from './imitated-devices';
import { gatewaysAt, installation } from './installation';
import { production } from './production';
import { VirtualSports } from './virtual-sports.enum';

const gatewaysUrl = gatewaysAt(installation.origin ?? globalThis.location?.origin ?? '', installation.gatewaysUrl);

/** Options that are fixed in this build. Neither the server's settings nor the user can change them. */
export const environment = {
  production,
  gatewaysUrl,
  /**
   * Whether the services support idempotency keys, as described in `Installation`. The stand-in server in development
   * does.
   */
  idempotencyKeys: installation.idempotencyKeys ?? !production,
  registrationAccountPrefix: 'PL',
  registrationFiveStepsTabs: { Basic: 0, Address: 1, Documents: 2, Additional: 3, Login: 4 },
  registrationSmsVerification: false,
  betslipTaxPresentation: { de: taxTypePresentation.hiddenTaxField } as Partial<Record<string, taxTypePresentation>>,
  eBetslipFormat: eBetslipFormat.STRING as eBetslipFormat,
  autoScroll: true,
  enabledVirtualSports: [
    VirtualSports.Tennis,
    VirtualSports.Football,
    VirtualSports.Racing,
    VirtualSports.DogRace,
  ] as readonly VirtualSports[],
  terminal: {
    authorizationGuardModalLoginActive: false,
    topDisplayUrl: '/top-display/',
    topDisplayDefault: 'carousel',
    topDisplayResultBar: true,
    couponCompanyAddress: '',
    backendCorrectionDeposit: true,
    barcodeType: BarcodeType.Qr as BarcodeType,
    couponDate: DatePrintingOptions.PRINTER as DatePrintingOptions,
    printLoginInfo: false,
    /** The most money that a terminal accepts; null means no limit. Only tests set a limit. */
    balanceLimit: ((hasImitatedDevices && installation.balanceLimit) || null) as number | null,
  },
  mobileApp: {
    versionUrl: `${gatewaysUrl.cms}mobile-app/version.json`,
    softnetUrl: `${gatewaysUrl.cms}mobile-app-softnet`,
  },
  carouselMainPageOnly: true,
  cms: { termsAndConditionsUrl: 'regulamin', privacyPolicyUrl: 'polityka-prywatnosci', jsonPath: 'json' },
  merchant: {
    couponMerchantConfirmation: { enabled: false, preBetLiveTime: 86_400_000 },
    merchantBetCopy: BetCopyTypes.NONE as BetCopyTypes,
    requestPayoutConfirmation: true,
  },
  disablePinModal: false,
};
