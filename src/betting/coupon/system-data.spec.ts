import type { MyBet } from '../../records/my-bet.model';
import { getSystemDataTypes, prepareSystemData } from './system-data';

it('the data of a placed system name its distinct selections, sizes and stakes', () => {
  const bet = (...ids: number[]) => ({ betItems: ids.map((id) => ({ selection: { id } })), stake: { gross: 2 } });
  const placed = { bets: [bet(1, 2), bet(1, 3), bet(2, 3)] } as unknown as MyBet;
  const { types, numberOfBets, betItems } = prepareSystemData(placed);
  expect([types, numberOfBets, betItems?.map(({ selection }) => selection.id)]).toEqual(['2/3', 6, [1, 2, 3]]);
  expect(prepareSystemData(placed, true).types).toEqual(['2/3', '2/3', '2/3']);
  expect(getSystemDataTypes(placed)).toEqual([{ label: '2/3', numberOfBets: 3, stakePerBet: 2 }]);
});
