import { Component, computed, input } from '@angular/core';

/** The maximum width of a character in the bold font, in em. */
const widthOf = (character: string): number => (/\d/.test(character) ? 0.61 : /[\s.,]/.test(character) ? 0.27 : 0.7);

/** Shows an amount on one line. If there isn't enough room, the text gets smaller instead of being cut off. */
@Component({
  selector: '[appFigure]',
  template: `<span class="place" [style.--ems]="ems()"
    ><span>{{ appFigure() }}</span></span
  >`,
  styles: `
    :host {
      min-width: 0;
    }
    .place {
      display: inline-block;
      container-type: inline-size;
      width: calc(var(--ems) * 1em);
      max-width: 100%;
      vertical-align: top;
      white-space: nowrap;
    }
    .place > span {
      font-size: min(1em, 100cqi / var(--ems));
    }
  `,
})
export class FigureComponent {
  readonly appFigure = input.required<string | null>();
  protected readonly ems = computed(() =>
    [...(this.appFigure() ?? '')].reduce((all, character) => all + widthOf(character), 0),
  );
}
