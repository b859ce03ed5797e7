/** Selectors of the app's dialogs. Each matches an element that no other dialog has. */
export const DIALOGS = {
  password: '#login-name',
  PIN: 'pin-pad',
  'second factor': '#token',
  reminder: 'remind-password #mail',
  "reminder's code": 'remind-password #code',
  'new password': '#new_password',
  'cash provider': '.cashvio-iframe',
  scanner: 'qrcode-scanner',
  "cashier's PIN": 'qrcode-login-modal input',
  'waiting registration': 'waiting-registration p',
  'step 1': 'registration-two-steps [name=email_repeat]',
  'step 2': 'registration-birthdate-input',
  'five tabs': 'registration-five-steps-nav',
  "registration's code": 'registration-sms-verification [name=code]',
  'other number': 'registration-sms-verification [name=telephone]',
  list: '.modal-select .qv-options-grid',
  notice: 'h2',
} as const;
export type Dialog = keyof typeof DIALOGS;

/** What a person can see in a tab. */
export interface Sight {
  isCovered: boolean;
  isLoggedIn: boolean;
  /** Login of the account whose balance the header shows. */
  balanceOwner?: string;
  menuLogin?: string;
  /** The topmost dialog. */
  dialog?: Dialog;
  /** All open dialogs. The last one is on top. */
  dialogs: Dialog[];
  /** Text of the topmost dialog, including the values of its fields. */
  text: string;
  isBusy: boolean;
  isClosable: boolean;
}

export interface Press {
  /** The dialog that must be on top for the press to work. If undefined, no dialog may be open. */
  dialog?: Dialog;
  /** Selector that the button must match. */
  among: string;
  /** Regular expression that the button's label must match. */
  label: string;
  /**
   * What to type into which field before the button is pressed, such as `{ '#login-name': 'gracz' }`. All boxes in the
   * dialog are ticked as well, and each file field gets a picture.
   */
  fields?: Record<string, string>;
}

declare global {
  var hands: { look(): Sight; press(press: Press): Sight | undefined };
}

/**
 * Adds the object `hands` to the page. It reads the screen and presses visible, enabled buttons. To the app, its clicks
 * look like keyboard input, so they are never blocked as mistaken taps.
 */
export function installHands(signs: typeof DIALOGS): void {
  const all = <Kind extends HTMLElement>(selector: string, within: ParentNode = document) => [
    ...within.querySelectorAll<Kind>(selector),
  ];
  const sheets = () => all('.modal.is-visible > [role=dialog]');
  const fieldsOf = (sheet: ParentNode, selector: string) =>
    all<HTMLInputElement>(selector, sheet).filter((field) => !field.closest('form')?.closest('[hidden]'));
  const kindOf = (sheet: HTMLElement) =>
    (Object.keys(signs) as Dialog[]).find((kind) => sheet.querySelector(signs[kind]))!;

  function look(): Sight {
    const sheet = sheets().at(-1);
    const account = document.querySelector('header .qv-account b');
    return {
      isCovered:
        !document.querySelector('header') || all('.qv-splash, dialog[open]').some((one) => one.checkVisibility()),
      isLoggedIn: !!account,
      balanceOwner: /@(\w+)/.exec(account?.textContent ?? '')?.[1]!.toLowerCase(),
      menuLogin: document.querySelector('.qv-me:not([hidden]) .qv-me-row')?.textContent.trim(),
      dialog: sheet && kindOf(sheet),
      dialogs: sheets().map(kindOf),
      text: sheet ? [sheet.innerText, ...fieldsOf(sheet, 'input').map(({ value }) => value)].join(' ') : '',
      isClosable: !!sheet?.querySelector('header [aria-label=Zamknij]'),
      isBusy:
        !!sheet?.textContent.includes('jest przetwarzany') ||
        !!sheet?.querySelector('[aria-busy=true], p.cashvio-iframe') ||
        // All digits of the PIN are entered and there is no error, so the PIN is being checked.
        (!!sheet?.querySelector('.qv-pin > .is-set:last-child') && !sheet.querySelector('[role=alert]')),
    };
  }

  function fill(sheet: ParentNode, fields: Record<string, string>): void {
    for (const [selector, value] of Object.entries(fields))
      for (const field of fieldsOf(sheet, selector)) {
        field.value = value;
        field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromPaste' }));
      }
    for (const box of fieldsOf(sheet, '[type=checkbox], [type=radio]')) if (!box.checked) box.click();
    for (const field of fieldsOf(sheet, '[type=file]')) {
      const chosen = new DataTransfer();
      chosen.items.add(new File(['picture'], 'paszport.jpg', { type: 'image/jpeg' }));
      field.files = chosen.files;
      field.dispatchEvent(new Event('change', { bubbles: true }));
    }
  }

  function press({ dialog, among, label, fields }: Press): Sight | undefined {
    const sight = look();
    if (sight.isCovered || sight.dialog !== dialog) return undefined;
    const within = sheets().at(-1) ?? document;
    const words = new RegExp(label, 'i');
    const found = all(among, within).findLast(
      (one) =>
        words.test((one.ariaLabel ?? one.textContent).trim()) &&
        !one.matches(':disabled, [aria-busy=true], [inert] *') &&
        one.checkVisibility({ visibilityProperty: true }),
    );
    if (!found) return undefined;
    if (fields) fill(within, fields);
    found.click();
    return sight;
  }

  globalThis.hands = { look, press };
}
