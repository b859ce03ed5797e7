import { HttpErrorResponse } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, type Observable, Subject, of, throwError } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { PlayerSession } from '../../../session/player-session';
import { UNKNOWN_CHANGE, pageChanges } from './page-changes';

@Component({ template: '' })
class Page {
  readonly changes = pageChanges();
}

const FAILED = expect.stringContaining('Operacja nie powiodła się') as string;
const refusal = (status: number, error: unknown) =>
  throwError(() => new HttpErrorResponse({ status, error, url: '/x' }));

describe('a change on a page', () => {
  const open = () => TestBed.createComponent(Page);

  it.each<{ name: string; answer: Observable<unknown>; lookUp?: Observable<boolean>; expected: object }>([
    { name: 'saved', answer: of({}), expected: { isSaved: true } },
    {
      name: 'refused in words',
      answer: refusal(400, { error_message: 'Nie.' }),
      expected: { isSaved: false, message: 'Nie.' },
    },
    { name: 'refused without words', answer: refusal(400, {}), expected: { isSaved: false, message: FAILED } },
    { name: 'lost, but saved', answer: refusal(502, '<html>'), lookUp: of(true), expected: { isSaved: true } },
    { name: 'lost', answer: refusal(0, null), lookUp: of(false), expected: { isSaved: false, message: FAILED } },
    {
      name: 'lost with the connection',
      answer: refusal(0, null),
      lookUp: refusal(0, null),
      expected: { isSaved: false, isUnknown: true, message: UNKNOWN_CHANGE },
    },
  ])('is $name', async ({ answer, lookUp = NEVER, expected }) => {
    expect(await open().componentInstance.changes.send(answer, () => lookUp)).toMatchObject(expected);
  });

  it('goes on when its page is left, and is told only to the player who sent it', async () => {
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    for (const isOther of [false, true]) {
      const page = open();
      const answer = new Subject<unknown>();
      const sent = page.componentInstance.changes.send(answer, () => of(false));
      expect(await page.componentInstance.changes.send(of({}), () => NEVER), 'a second press').toBeUndefined();
      page.destroy();
      if (isOther) TestBed.inject(PlayerSession).change('premia');
      answer.error(new HttpErrorResponse({ status: 400, error: { error_message: 'Nie.' } }));
      expect(await sent).toBeUndefined();
      expect(show).toHaveBeenCalledOnce();
    }
  });
});
