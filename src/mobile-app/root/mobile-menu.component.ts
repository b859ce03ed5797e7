import { Component } from '@angular/core';

@Component({ selector: 'mobile-menu', template: `<header></header>` })
export class MobileMenuComponent {}
