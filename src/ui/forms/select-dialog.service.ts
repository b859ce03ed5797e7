import { Service } from '@angular/core';
import { Subject } from 'rxjs';

export interface SelectOption {
  id: string | number;
  name: string;
}

/** Asks the dialog to show a select's options. */
export interface SelectRequest {
  title: string;
  /** Name of the select whose options are shown. */
  name: string;
  options: readonly SelectOption[];
  selectedOptionIndex: number;
}

interface SelectChoice {
  name: string;
  selectedOptionIndex: number;
}

/** Connects all selects on a page with the single dialog that shows their options. */
@Service()
export class SelectDialogService {
  readonly showSelectSubject = new Subject<SelectRequest>();
  readonly updateSelectSubject = new Subject<SelectChoice>();
}
