import { Service } from '@angular/core';

/** Lets a page keep the bottom menu visible while the player scrolls. */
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
