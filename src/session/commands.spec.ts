import { HttpErrorResponse } from '@angular/common/http';
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Observable, Subject, of, throwError } from 'rxjs';
import { SnackbarService } from '../core/messages/snackbar.service';
import { Command } from '../core/requests/command';
import { withoutKeys } from '../core/requests/command.fixture';
import { FAILED_CONTACT_SUPPORT } from '../ui/forms/server-messages';
import { UNKNOWN_CHANGE, commands } from './commands';
import { PlayerSession } from './player-session';

@Component({ template: '' })
class Page {
  readonly isSeen = signal(true);
  readonly commands = commands(this.isSeen);
}

const refusal = (status: number, error: unknown) =>
  throwError(() => new HttpErrorResponse({ status, error, url: '/x' }));

describe('a command of a page', () => {
  const open = () => TestBed.createComponent(Page);
  const commandOf = (answer: Observable<unknown>) => new Command(() => answer);

  it.each<{
    name: string;
    answer: Observable<unknown>;
    checkOutcome?: Observable<true | undefined>;
    movesMoney?: boolean;
    expected: object;
  }>([
    { name: 'the server accepts it', answer: of({}), expected: { state: 'done' } },
    {
      name: 'it is refused with a message',
      answer: refusal(400, { error_message: 'Nie.' }),
      expected: { state: 'refused', message: 'Nie.' },
    },
    {
      name: 'it is refused without a message',
      answer: refusal(400, {}),
      expected: { state: 'refused', message: FAILED_CONTACT_SUPPORT },
    },
    {
      name: 'the answer is lost but the work is done',
      answer: refusal(502, '<html>'),
      checkOutcome: of(true),
      expected: { state: 'done' },
    },
    {
      name: 'the answer is lost and nothing is done',
      answer: refusal(0, null),
      checkOutcome: of(undefined),
      expected: { state: 'unknown', message: UNKNOWN_CHANGE },
    },
    {
      name: 'the answer and the outcome check are lost',
      answer: refusal(0, null),
      checkOutcome: refusal(0, null) as Observable<undefined>,
      expected: { state: 'unknown', message: UNKNOWN_CHANGE },
    },
    {
      name: 'it is refused, whatever an outcome check finds',
      answer: refusal(404, {}),
      checkOutcome: of(true),
      expected: { state: 'refused' },
    },
    {
      name: 'a payment is refused but was made',
      answer: refusal(404, {}),
      checkOutcome: of(true),
      movesMoney: true,
      expected: { state: 'done' },
    },
    {
      name: 'a payment is refused, the outcome check fails',
      answer: refusal(400, { errors: { amount: ['Za mało.'] } }),
      checkOutcome: refusal(0, null),
      movesMoney: true,
      expected: { state: 'unknown' },
    },
  ])('ends as $expected.state when $name', async ({ answer, checkOutcome = of(undefined), movesMoney, expected }) => {
    withoutKeys();
    const rules = { checkOutcome: () => checkOutcome, movesMoney };
    expect(await open().componentInstance.commands.send(commandOf(answer), rules)).toMatchObject(expected);
  });

  it.each([
    { name: 'left', leave: (page: ReturnType<typeof open>) => page.destroy(), messages: ['Nie.'] },
    {
      name: 'closed but kept',
      leave: (page: ReturnType<typeof open>) => page.componentInstance.isSeen.set(false),
      messages: ['Nie.'],
    },
    { name: "another player's", leave: () => TestBed.inject(PlayerSession).change('premia'), messages: [] },
  ])('runs to its end when the page is $name', async ({ leave, messages }) => {
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    const session = TestBed.inject(PlayerSession);
    session.change('gracz');
    let unseenChanges = 0;
    session.reloadOpenPages$.subscribe(() => unseenChanges++);
    const page = open();
    const { commands } = page.componentInstance;
    const answer = new Subject<unknown>();
    const onResult = vi.fn();
    const sent = commands.send(commandOf(answer), { onResult });
    expect(await commands.send(commandOf(of({}))), 'a second press').toBeUndefined();
    leave(page);
    answer.error(new HttpErrorResponse({ status: 400, error: { error_message: 'Nie.' } }));
    expect(await sent).toBeUndefined();
    expect(onResult).toHaveBeenCalledOnce();
    expect(show.mock.calls.map(([{ content }]) => content)).toEqual(messages);
    expect(unseenChanges).toBe(messages.length);
  });

  it('is retried, and its result shown, even if it was sent before the user info arrived', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    const answers = [refusal(0, null), refusal(400, { error_message: 'Nie.' })];
    const page = open();
    const sent = page.componentInstance.commands.send(new Command(() => answers.shift()!));
    TestBed.inject(PlayerSession).identify('gracz');
    page.destroy();
    await vi.advanceTimersByTimeAsync(1_000);
    expect(answers).toEqual([]);
    await sent;
    expect(show.mock.calls).toEqual([[{ content: 'Nie.' }]]);
  });

  it('is not looked up in the next player’s account when its answer is lost', async () => {
    withoutKeys();
    const session = TestBed.inject(PlayerSession);
    session.change('gracz');
    const answer = new Subject<unknown>();
    const checkOutcome = vi.fn(() => of(true));
    const onResult = vi.fn();
    const sent = open().componentInstance.commands.send(commandOf(answer), { checkOutcome, onResult });
    session.change('premia');
    answer.error(new HttpErrorResponse({ status: 502 }));
    await sent;
    expect(checkOutcome).not.toHaveBeenCalled();
    expect(onResult).toHaveBeenCalledWith(expect.objectContaining({ state: 'unknown' }));
  });

  it('returns its result to the page even if it logs in another player', async () => {
    const session = TestBed.inject(PlayerSession);
    session.change('terminal');
    const onResult = () => session.change('zofia');
    const { commands } = open().componentInstance;
    expect(await commands.send(commandOf(of({})), { onResult })).toMatchObject({ state: 'done' });
  });

  it('still calls `onSuccess` after its page was left, and shows the messages of a refusal’s form fields', async () => {
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    const page = open();
    page.destroy();
    const { commands } = page.componentInstance;
    const onSuccess = vi.fn();
    await commands.send(commandOf(of({ link: 'bank' })), { onSuccess });
    expect(onSuccess.mock.calls).toEqual([[{ link: 'bank' }]]);
    await commands.send(commandOf(refusal(400, { errors: { amount: ['Za mało.'] } })), { onSuccess });
    expect(onSuccess).toHaveBeenCalledOnce();
    expect(show.mock.calls).toEqual([[{ content: 'Za mało.' }]]);
  });
});
