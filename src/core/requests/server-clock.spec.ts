/*
 * Checks how far the time of `ServerClock` moves away from the device's clock after one or more
 * answers. Requests run through the real `requestPipeline`, while the backend and the system time
 * are faked. The answers of a row arrive one after another in the same injector, so the clock
 * carries what it learned from one answer to the next. The final check compares both clocks in
 * minutes.
 */
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../environments/environment';
import { requestPipeline } from './request-pipeline';
import { ServerClock } from './server-clock.service';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

interface Answer {
  /**
   * Milliseconds by which the answer's `Date` header is ahead of the device when the request is
   * sent. Without it, the answer has no such header.
   */
  ahead?: number;
  headers?: Record<string, string>;
  /**
   * Milliseconds by which the device's clock moves on between the request and its answer.
   */
  takes?: number;
  from?: string;
}

describe('ServerClock', () => {
  beforeEach(() => vi.useFakeTimers({ now: Date.parse('2027-03-15T12:00:00Z') }));
  afterEach(() => vi.useRealTimers());

  it.each<{ name: string; answers: Answer[]; minutes: number }>([
    { name: 'corrects a clock that is slow', answers: [{ ahead: 5 * HOUR }], minutes: 300 },
    { name: 'corrects a clock that is fast', answers: [{ ahead: -5 * HOUR }], minutes: -300 },
    { name: 'notices that the clock was set right', answers: [{ ahead: 5 * HOUR }, { ahead: 0 }], minutes: 0 },
    { name: 'keeps its time if an answer has no date', answers: [{ ahead: HOUR }, {}], minutes: 60 },
    { name: 'is not misled by a phone that slept before the answer', answers: [{ ahead: 0, takes: HOUR }], minutes: 0 },
    { name: 'ignores the dates of other hosts', answers: [{ ahead: HOUR, from: 'https://other.test/' }], minutes: 0 },
    {
      name: 'is not set back by cached answers',
      answers: [
        { ahead: -HOUR, headers: { 'Cache-Control': 'max-age=600, stale-while-revalidate=3600' } },
        { ahead: -9 * HOUR, headers: { 'Last-Modified': 'Mon, 01 Feb 2027 00:00:00 GMT' } },
      ],
      minutes: 0,
    },
    {
      name: 'uses the date of an answer that is cached only for a moment',
      answers: [{ ahead: -5 * HOUR, headers: { 'Cache-Control': 'max-age=2' } }],
      minutes: -300,
    },
  ])('$name', ({ answers, minutes }) => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(withInterceptors(requestPipeline)), provideHttpClientTesting()],
    });
    for (const { ahead, headers, takes = 0, from = environment.gatewaysUrl.sportsBookApi } of answers) {
      // Must be computed before the clock moves on. With `ahead: 0` and `takes: HOUR`, the header
      // says 12:00 while the device already shows 13:00 when the answer arrives.
      const date: Record<string, string> =
        ahead === undefined ? {} : { Date: new Date(Date.now() + ahead).toUTCString() };
      TestBed.inject(HttpClient).get(from).subscribe();
      // Moves the date without firing timers, so a long wait doesn't trigger any timeout.
      vi.setSystemTime(Date.now() + takes);
      TestBed.inject(HttpTestingController)
        .expectOne(from)
        .flush({}, { headers: { ...headers, ...date } });
    }
    // With a precision of 0, the difference may be up to half a minute.
    expect((TestBed.inject(ServerClock).now() - Date.now()) / MINUTE).toBeCloseTo(minutes, 0);
  });
});
