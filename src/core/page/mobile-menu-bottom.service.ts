import { Service } from '@angular/core';

/** The flag that pages set while they are shown if the bottom bar must stay visible. */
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
