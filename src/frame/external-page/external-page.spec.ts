import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { ownPage } from '../../core/page/web-address';
import { ownOrigin } from '../../core/page/external-communication';
import { environment } from '../../environments/environment';
import { AuthorizationService } from '../../session/authorization.service';
import { ExternalPageComponent } from './external-page.component';

it.each([
  { address: 'https://operator.test/gra', expected: 'https://operator.test/gra' },
  { address: 'https://app.test/gra', expected: 'https://app.test/gra' },
  { address: '/gra', expected: 'https://app.test/gra' },
  { address: 'https://evil.test/?https://operator.test/', expected: null },
  { address: 'javascript:alert(1)', expected: null },
  { address: 'data:text/html,x', expected: null },
  { address: '//evil.test', expected: null },
])('frames $address as $expected', ({ address, expected }) => {
  expect(ownPage(address, 'https://app.test', 'https://operator.test/site/')).toBe(expected);
});

it('an app opened from a file uses the origin of the operator’s site', () => {
  const site = new URL(environment.gatewaysUrl.cms).origin;
  expect(ownOrigin({ protocol: 'file:', origin: 'file://' })).toBe(site);
});

describe('ExternalPageComponent', () => {
  it('sends each change of the login state to the framed page once, and takes on that page’s height', () => {
    const isLoggedIn = new BehaviorSubject<boolean | undefined>(false);
    const queryParamMap = new BehaviorSubject(convertToParamMap({ page: '/gra', fullscreen: 'false' }));
    TestBed.configureTestingModule({
      providers: [
        { provide: AuthorizationService, useValue: { isLoggedIn } },
        { provide: ActivatedRoute, useValue: { queryParamMap } },
      ],
    });
    const fixture = TestBed.createComponent(ExternalPageComponent);
    fixture.detectChanges();
    const frame = (fixture.nativeElement as HTMLElement).querySelector('iframe')!;
    expect(frame.className).toBe('fullscreen');
    const post = vi.spyOn(frame.contentWindow!, 'postMessage').mockReturnValue();
    frame.dispatchEvent(new Event('load'));
    frame.dispatchEvent(new Event('load'));
    post.mockClear();
    isLoggedIn.next(true);
    expect(post.mock.calls).toEqual([
      [JSON.stringify({ action: 'authorizationChanged', data: { isLoggedIn: true } }), location.origin],
    ]);

    const data = JSON.stringify({ action: 'Resize', data: { height: 420 } });
    dispatchEvent(new MessageEvent('message', { origin: location.origin, data }));
    fixture.detectChanges();
    expect(frame.style.height).toBe('420px');

    fixture.destroy();
    isLoggedIn.next(false);
    expect(post).toHaveBeenCalledOnce();
  });
});
