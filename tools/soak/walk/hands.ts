/** The dialogs that this test knows, each by an element that no other dialog has. */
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

/** What a person sees of a tab. */
export interface Sight {
  /** The page lies under the splash, or under the cover of a logout. */
  isCovered: boolean;
  isLoggedIn: boolean;
  /** Whose money the header shows. */
  money?: string;
  /** Whom the menu names, while it is open. */
  name?: string;
  /** The dialog on top. */
  dialog?: Dialog;
  /** All open dialogs, the one on top last. */
  dialogs: Dialog[];
  /** The words of the dialog on top, and what its fields hold. */
  text: string;
  isBusy: boolean;
  isClosable: boolean;
}

export interface Press {
  /** The dialog that must lie on top, or else nothing is pressed. Without a name, no dialog may be open. */
  dialog?: Dialog;
  /** Selector of the buttons among which the one to press is found. */
  among: string;
  /** Pattern for the words on the button to press. */
  label: string;
  /**
   * What is typed before the press, by the fields' selectors. Then all boxes are ticked, and a picture is chosen where
   * the form asks for one.
   */
  fields?: Record<string, string>;
}

declare global {
  var hands: { look(): Sight; press(press: Press): Sight | undefined };
}

/**
 * Adds the object `hands` to the page, with which the test looks at the screen and presses buttons. A press also
 * returns what was on the screen at that moment. It reaches only buttons that a finger could press, but counts as a
 * keyboard's press, which the app never holds back.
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
      money: /@(\w+)/.exec(account?.textContent ?? '')?.[1]!.toLowerCase(),
      name: document.querySelector('.qv-me:not([hidden]) .qv-me-row')?.textContent.trim(),
      dialog: sheet && kindOf(sheet),
      dialogs: sheets().map(kindOf),
      text: sheet ? [sheet.innerText, ...fieldsOf(sheet, 'input').map(({ value }) => value)].join(' ') : '',
      isClosable: !!sheet?.querySelector('header [aria-label=Zamknij]'),
      isBusy:
        !!sheet?.textContent.includes('jest przetwarzany') ||
        !!sheet?.querySelector('[aria-busy=true], p.cashvio-iframe') ||
        // A PIN pad with all its digits is still checking the PIN, unless it shows why the PIN has failed.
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
