import { ActionInfo } from '../shared/action-info';
import { InfoScore } from '../shared/info-score';

class TennisInfoScore extends InfoScore {
  protected override setScoreData() {
    const { type, score, gameScore = score, setScore = score } = this.host.updateData;
    if (type === 'point' || type === 'ace') return { score: gameScore, kind: 'point' as const };
    if (type === 'game') return { score: setScore, kind: 'game' as const };
    return { score, kind: 'score' as const };
  }
}

/** The text over a tennis match. Depending on the event, its score shows points, games or sets. */
export class TennisActionInfo extends ActionInfo {
  protected override addScore(): InfoScore {
    return new TennisInfoScore();
  }
}
