import { Service } from '@angular/core';
import { Subject } from 'rxjs';

export interface SelectOption {
  id: string | number;
  name: string;
}

/** A select's request to have its options shown. */
export interface SelectRequest {
  title: string;
  /** Name of the select's control. */
  name: string;
  options: readonly SelectOption[];
  selectedOptionIndex: number;
}

interface SelectChoice {
  name: string;
  selectedOptionIndex: number;
}

/** Connects the selects of a form with the one dialog that shows their options. */
@Service()
export class SelectDialogService {
  readonly showSelectSubject = new Subject<SelectRequest>();
  readonly updateSelectSubject = new Subject<SelectChoice>();
}
