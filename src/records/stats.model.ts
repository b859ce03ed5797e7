import { BaseModel } from './base.model';
import { statsConfig } from './sport-periods';

/** Live statistics as the sportsbook sends them. Scores are texts such as "2:1", with the home team first. */
export interface StatsRecord {
  score?: string;
  period?: number;
  eventType?: string;
  remainingTime?: string;
  currentMinute?: number;
  info?: string;
  sportKind?: number;
  setCount?: number;
  server?: number;
  side?: number;
  extraTimeScore?: string;
  periodScore?: string;
  gameScore?: string;
  setScore?: string;
  cornerScore?: string;
  yellowcardScore?: string;
  redcardScore?: string;
  [setScore: `set${number}Score`]: string | undefined;
}

type ExtraInfo = '' | 'extraTime' | 'finished' | 'penalties' | 'endOfPeriod';

const StatsFields = BaseModel as unknown as new (record?: StatsRecord) => BaseModel & StatsRecord;

export class Stats extends StatsFields {
  /** Number of the current period. Undefined if the page shouldn't show a number. */
  declare periodOrderNumeral?: number;
  declare extraInfo?: ExtraInfo;

  isDraw(): boolean {
    const [home, away] = this.score?.split(':') ?? [];
    return home !== undefined && home === away;
  }

  /** Whether the match is over. Some feeds report this as a period number, others as an event. */
  hasFinished(): boolean {
    return this.extraInfo === 'finished' || this.eventType === 'finished';
  }

  /** Sets `periodOrderNumeral` and `extraInfo` with the help of the sport's entry in `statsConfig`. */
  getPeriodDependedData(sportLabel: string): void {
    const row = statsConfig[sportLabel] ?? {};
    const normal = row.maxNormalPeriod ?? Infinity;
    const { period } = this;
    this.periodOrderNumeral = undefined;
    this.extraInfo = '';
    if (typeof period !== 'number') return;
    if (this.eventType !== 'period') {
      if (period <= normal) this.periodOrderNumeral = period;
      else if (period === row.finishPeriod) this.extraInfo = 'finished';
      else {
        this.extraInfo = 'extraTime';
        if (row.overTimePeriods) this.periodOrderNumeral = period - row.overTimePeriods;
      }
      return;
    }
    if (period <= 2 * normal - 1) this.periodOrderNumeral = Math.ceil((period + 1) / 2);
    else if (period === row.periodFinishPeriod) {
      this.extraInfo = 'finished';
      return;
    } else if (period === row.periodOverTimeSecondEndPeriod && this.isDraw()) {
      this.extraInfo = 'penalties';
      return;
    } else {
      this.extraInfo = 'extraTime';
      if (row.overTimePeriods) this.periodOrderNumeral = Math.floor((period - row.overTimePeriods) / 2);
    }
    if (period > 0 && period % 2 === 1) this.extraInfo = 'endOfPeriod';
  }
}
