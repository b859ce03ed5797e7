import { Service } from '@angular/core';
import { native } from '../../native/bridge';

/** Makes the page shrink when the soft keyboard opens, so that the keyboard doesn't cover it. */
@Service()
export class KeyboardService {
  constructor() {
    native.setKeyboard({ shrinkView: true, disableScrollingInShrinkView: true, hideFormAccessoryBar: true });
  }
}
