export interface Person {
  readonly login: string;
  password: string;
  readonly phone: string;
}

/** Somebody who wants an account. All his data are his alone. */
export interface Newcomer extends Person {
  readonly surname: string;
}

/** Takes the place of a login where a terminal's own account is logged in, whatever that terminal is called. */
export const TERMINAL = 'terminal';
export const PIN = '0412';
export const CASHIER: Person = { login: 'kasjer', password: 'Kasjer+2027', phone: '500100206' };

/** The people who share one device, with the passwords of an operator that has just started. */
export class People {
  readonly players: Person[] = [
    { login: 'gracz', password: 'Gracz+2027', phone: '500100201' },
    { login: 'premia', password: 'Premia+2027', phone: '500100205' },
  ];
  readonly withSecondFactor: Person[] = [
    { login: 'dwa', password: 'Dwa+2027', phone: '500100203' },
    { login: 'dwasms', password: 'Dwa+2027', phone: '500100204' },
  ];
  readonly newcomers: Newcomer[] = [];

  addNewcomer(): Newcomer {
    // A telephone number that ends in 0 gets a link by e-mail and no code: so these numbers end in 1.
    const number = `${this.newcomers.length + 10}1`;
    const newcomer = {
      login: `gosc${number}`,
      password: `Haslo+${number}`,
      phone: `600700${number}`,
      surname: `Nowak${number.replace(/\d/g, (digit) => 'abcdefghij'[Number(digit)]!)}`,
    };
    this.newcomers.push(newcomer);
    return newcomer;
  }

  find(isHe: (person: Person) => boolean): Person | undefined {
    return [...this.players, ...this.withSecondFactor, ...this.newcomers, CASHIER].find(isHe);
  }

  named(login: string | undefined): Person | undefined {
    return this.find((person) => person.login === login);
  }
}

/** The code that this person's telephone shows when one is sent to him. */
export const codeOf = ({ phone }: Person): string => phone.slice(-6);
