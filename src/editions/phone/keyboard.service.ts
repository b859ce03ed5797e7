import { Service } from '@angular/core';
import { native } from '../../native/bridge';

/** The page shrinks above the soft keyboard instead of being covered by it. */
@Service()
export class KeyboardService {
  constructor() {
    native.setKeyboard({ shrinkView: true, disableScrollingInShrinkView: true, hideFormAccessoryBar: true });
  }
}
