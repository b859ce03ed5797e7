import { Component } from '@angular/core';

@Component({ selector: 'modal-container', template: `<ul></ul>` })
export class ModalContainerComponent {}
