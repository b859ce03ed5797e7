import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { AuthorizationService } from '../../session/authorization.service';
import { ExternalPageComponent, isOwnPage } from './external-page.component';

describe('isOwnPage', () => {
  it.each([
    { address: 'https://operator.test/gra', expected: true },
    { address: `${location.origin}/gra`, expected: true },
    { address: '/gra', expected: true },
    { address: 'https://evil.test/?https://operator.test/', expected: false },
    { address: 'javascript:alert(1)', expected: false },
    { address: 'data:text/html,x', expected: false },
    { address: '//evil.test', expected: false },
  ])('$address: $expected', ({ address, expected }) => {
    expect(isOwnPage(address, 'https://operator.test/site/')).toBe(expected);
  });
});

describe('ExternalPageComponent', () => {
  it('tells the framed page the login state, once a change, and takes its height', () => {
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
