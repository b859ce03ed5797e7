/** The login pair of a cashier's login code. */
export class MerchantLoginData {
  /** What a code without a login decodes to; recognised by being this very record. */
  static readonly emptyMerchantLoginData = new MerchantLoginData('', '');

  constructor(
    readonly login: string,
    readonly password: string,
  ) {}
}
