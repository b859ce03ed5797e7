import { contentPolicy } from './content-policy';
import { gatewaysAt } from './installation';

it('the content policy allows what the installation record names, and nothing else', () => {
  const policy = contentPolicy(gatewaysAt('https://api.test', { cashvioApi: 'https://cash.test' }), {
    liveChat: { scriptUrl: 'https://chat.test/w.js?a=1', buttonId: '1' },
    receiptPrinter: { scriptUrl: 'https://printer.test/p.js', host: '10.0.0.7' },
    errorReports: 'https://key@errors.test/1',
    scripts: ['https://tracker.test/t.js'],
    frames: ['https://games.test/'],
  });
  const sources = Object.fromEntries(policy.split('; ').map((line) => [line.split(' ')[0], line.split(' ').slice(1)]));
  expect(sources['default-src']).toEqual(["'none'"]);
  expect(sources['script-src']).toEqual([
    "'self'", 'https://tracker.test', 'https://chat.test', 'https://printer.test', "'unsafe-eval'",
  ]); // prettier-ignore
  expect(sources['frame-src']).toEqual([
    "'self'", 'https://api.test', 'https://cash.test', 'https://games.test', 'https://chat.test',
  ]); // prettier-ignore
  for (const kind of ['style-src', 'font-src'])
    expect(sources[kind]).toEqual(expect.arrayContaining(['https://tracker.test', 'https://chat.test']));
  expect(sources['connect-src']).toEqual([
    "'self'", 'https://api.test', 'wss://api.test', 'https://cash.test', 'https://errors.test',
    'https://tracker.test', 'wss://tracker.test', 'https://chat.test', 'wss://chat.test',
    'http://10.0.0.7:*', 'https://10.0.0.7:*', 'ws://10.0.0.7:*', 'wss://10.0.0.7:*',
  ]); // prettier-ignore
  expect(contentPolicy(gatewaysAt('https://api.test'), {})).not.toContain('unsafe-eval');
});
