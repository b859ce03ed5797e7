import { Service } from '@angular/core';

/** Holds the flag that pages set while they are shown, if they must keep the bottom bar in view. */
@Service()
export class MobileMenuBottomService {
  private blockBottomMenu = false;

  setBlockBottomMenu(block: boolean): void {
    this.blockBottomMenu = block;
  }
  getBlockBottomMenu(): boolean {
    return this.blockBottomMenu;
  }
}
