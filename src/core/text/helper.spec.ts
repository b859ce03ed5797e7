import { HelperService } from './helper.service';

describe('HelperService', () => {
  const helper = new HelperService();

  it.each([
    ['Żółć (Łódź)--FC', 'zolc lodz-fc'],
    ['Straße Øst', 'strasse ost'],
  ])('makes the URL slug of %s', (name, expected) => expect(helper.stringToUrl(name)).toBe(expected));

  it.each([
    [['1', '2', 'liga', 'a'], 'live', ['1', '2']],
    [['1', 'liga'], 'results', ['1', 'liga']],
    [['liga'], 'live', ['liga']],
  ])('removes names from the address parts %o in the section "%s"', (parts, subPage, expected) => {
    expect(helper.removeNamesFromUrlParts(parts, subPage)).toEqual(expected);
  });
});
