import { ActionInfo } from '../shared/action-info';
import { InfoScore } from '../shared/info-score';

class VolleyballInfoScore extends InfoScore {
  protected override setScoreData() {
    const { type, score, periodScore } = this.host.updateData;
    if (type === 'point' || type === 'ace') return { score: periodScore, kind: 'point' as const };
    return { score, kind: 'score' as const };
  }
}

/** The text over a volleyball match. After a point or an ace its score shows the set's points, otherwise the sets. */
export class VolleyballActionInfo extends ActionInfo {
  protected override addScore(): InfoScore {
    return new VolleyballInfoScore();
  }
}
