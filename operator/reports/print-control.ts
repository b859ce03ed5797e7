import { fields, refuse, text } from '../accounts/requests.ts';
import { couponRecord } from '../betting/coupon.ts';
import type { Service } from '../server-context.ts';

export const printControl: Service = {
  base: '/control/print',
  register(app, { accounts, coupons, publish, sessions }) {
    /** Prints a coupon on every device where the account is logged in. Body: `{ uuid, login, times? }`. */
    app.post('/', (request) => {
      const sent = fields(request);
      const coupon = coupons.find(text(sent, 'uuid'));
      const account = accounts.get(text(sent, 'login'));
      if (!coupon || !account) throw refuse.request('Nie ma takiego kuponu albo konta', 404);
      for (let time = 0; time < (Number(sent['times']) || 1); time++)
        for (const { live } of sessions.of(account)) publish(`user_${live}`, { data: couponRecord(coupon) });
      return {};
    });
  },
};
