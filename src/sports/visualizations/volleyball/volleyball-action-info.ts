import { ActionInfo } from '../shared/action-info';
import { InfoScore } from '../shared/info-score';

class VolleyballInfoScore extends InfoScore {
  protected override setScoreData() {
    const { type, score, periodScore } = this.host.updateData;
    if (type === 'point' || type === 'ace') return { score: periodScore, kind: 'point' as const };
    return { score, kind: 'score' as const };
  }
}

/** The words over a volleyball match. Their score counts the set's points at a point or an ace, else the sets. */
export class VolleyballActionInfo extends ActionInfo {
  protected override addScore(): InfoScore {
    return new VolleyballInfoScore();
  }
}
