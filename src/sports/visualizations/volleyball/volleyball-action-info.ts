import { ActionInfo } from '../shared/action-info';
import { InfoScore } from '../shared/info-score';

class VolleyballInfoScore extends InfoScore {
  protected override setScoreData() {
    const { type, score, periodScore } = this.host.updateData;
    if (type === 'point' || type === 'ace') return { score: periodScore, kind: 'point' as const };
    return { score, kind: 'score' as const };
  }
}

/**
 * The text over a volleyball match, with a score. For a point or an ace, the score shows the points in the current set.
 * For other events, it shows the sets won.
 */
export class VolleyballActionInfo extends ActionInfo {
  protected override addScore(): InfoScore {
    return new VolleyballInfoScore();
  }
}
