import { Pipe, type PipeTransform } from '@angular/core';
import type { EParticipant } from './participant.enum';

/** Returns one side's number from a score such as "2:1". */
@Pipe({ name: 'score' })
export class ScorePipe implements PipeTransform {
  transform(score: string | null | undefined, participant: EParticipant): number | undefined {
    return score ? Number(score.split(':')[participant]) : undefined;
  }
}
