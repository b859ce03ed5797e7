/*
 * Drives `toLoaded` with subjects in place of parameters, reloads and server answers, so each test
 * decides the order of events and compares the latest state along the way. Everything runs
 * synchronously, so no test has to wait.
 */
import { Subject } from 'rxjs';
import { type Loaded, toLoaded } from './loaded';

const reason = 'Problemy z połączeniem';

describe('toLoaded', () => {
  function start() {
    const params$ = new Subject<{ list: string; page: number }>();
    const again = new Subject<void>();
    const answers: Subject<string>[] = [];
    let now: Loaded<string> | undefined;
    // Each read adds its own subject, so `answers[1]` belongs to the second read, whether new
    // parameters or `again` caused it.
    const read = () => {
      answers.push(new Subject());
      return answers.at(-1)!;
    };
    params$
      .pipe(toLoaded(read, { again, isSameList: (params, before) => params.list === before.list }))
      .subscribe((state) => (now = state));
    return { params$, again, answers, now: () => now };
  }

  it('reads again after a failure, and keeps the last value if a later read fails', () => {
    const { params$, again, answers, now } = start();
    params$.next({ list: 'open', page: 0 });
    answers[0]!.error('offline');
    // `toEqual` ignores undefined fields, so the `last: undefined` in this state doesn't matter.
    expect(now()).toEqual({ state: 'failed', reason });
    again.next();
    expect(now()).toEqual({ state: 'loading' });
    answers[1]!.next('rows');
    expect(now()).toEqual({ state: 'ready', value: 'rows' });
    again.next();
    expect(now()).toEqual({ state: 'loading', last: 'rows' });
    answers[2]!.error('offline');
    expect(now()).toEqual({ state: 'failed', reason, last: 'rows' });
  });

  it('emits the latest parameters’ answer only; old rows stay while another page loads, but not another list', () => {
    const { params$, answers, now } = start();
    params$.next({ list: 'open', page: 0 });
    answers[0]!.next('open 0');
    params$.next({ list: 'open', page: 1 });
    expect(now()).toEqual({ state: 'loading', last: 'open 0' });
    params$.next({ list: 'settled', page: 0 });
    // This read was cancelled when the list changed, so its late answer must not reach the state.
    answers[1]!.next('open 1');
    expect(now()).toEqual({ state: 'loading' });
    answers[2]!.next('settled 0');
    expect(now()).toEqual({ state: 'ready', value: 'settled 0' });
  });
});
