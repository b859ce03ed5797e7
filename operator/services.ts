// All services of the back office: a new one adds its line.
export { accountControls } from './accounts/control-routes.ts';
export { inbox } from './accounts/inbox-routes.ts';
export { passwords } from './accounts/password-routes.ts';
export { user } from './accounts/user-routes.ts';
export { betting } from './betting/betting-routes.ts';
export { couponControls } from './betting/coupon-controls.ts';
export { content } from './content/content-routes.ts';
export { bank } from './payments/bank-routes.ts';
export { cashProvider, cashProviderLogin } from './payments/cash-provider-routes.ts';
export { payment } from './payments/payment-routes.ts';
export { statements } from './payments/statement-routes.ts';
export { dailyReport } from './reports/daily-report.ts';
export { printControl } from './reports/print-control.ts';
export { registration } from './registration/registration-routes.ts';
export { terminals } from './terminal/terminal-routes.ts';
export { wallet } from './wallet/wallet-routes.ts';
