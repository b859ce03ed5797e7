import { peselOf } from '../../../e2e/support/pesel.ts';

export interface Person {
  readonly login: string;
  password: string;
  readonly phone: string;
}

/** A person who registers. No two of them share any of their data. */
export interface Newcomer extends Person {
  readonly surname: string;
  readonly pesel: string;
}

export const TERMINAL = 'terminal';
export const PIN = '0412';
export const CASHIER: Person = { login: 'kasjer', password: 'Kasjer+2027', phone: '500100206' };

/** The people who share a device. They start with the passwords of the demo accounts. */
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
    // These phone numbers end in 1, because the demo sends no SMS code to numbers that end in 0.
    const number = `${this.newcomers.length + 10}1`;
    const newcomer = {
      login: `gosc${number}`,
      password: `Haslo+${number}`,
      phone: `600700${number}`,
      surname: `Nowak${number.replace(/\d/g, (digit) => 'abcdefghij'[Number(digit)]!)}`,
      pesel: peselOf(this.newcomers.length),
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

/** The confirmation code that this person receives. */
export const codeOf = ({ phone }: Person): string => phone.slice(-6);
