/*
 * Works out once, on loading, the operator's host name and the addresses of its terms and privacy
 * pages in the configured language.
 */
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';

const { gatewaysUrl, cms } = environment;
const pages = `${gatewaysUrl.cms}${config.locale}/`;

export const operatorSite = {
  name: new URL(gatewaysUrl.cms, document.baseURI).host,
  terms: pages + cms.termsAndConditionsUrl,
  privacyPolicy: pages + cms.privacyPolicyUrl,
};
