import { Service } from '@angular/core';

/** Pages that must keep the bottom bar in view set the flag while they are shown. */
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
