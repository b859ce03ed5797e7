import { ElementRef, Injector, Service, afterNextRender, inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { type Observable, map } from 'rxjs';
import { RegistrationStatus } from '../../records/account.enums';
import { type RegistrationOptions, registeredFields } from '../../records/registration.model';
import type { Command } from '../../core/requests/command';
import { UnderscoreToCamelCaseService } from '../../core/requests/underscore-to-camel-case.service';
import { type Result, commands } from '../../session/commands';
import { showFirstMark } from '../../ui/forms/first-mark';
import { pauseForm } from '../../ui/forms/form-field';
import { ANSWER_FAILED, SERVER_SIDE, serverMessage, showServerMessages } from '../../ui/forms/server-messages';
import type { Registered } from './registration.service';

const UNKNOWN_REGISTRATION = 'Nie wiemy, czy rejestracja doszła do skutku. Spróbuj ponownie za chwilę.';

type Options = Partial<RegistrationOptions>;

interface LookUp {
  /** Asks for what waits at the server now. */
  read: () => Observable<Options>;
  /** What waits there once the form has been taken. */
  steps: readonly RegistrationStatus[];
  sent?: FormData;
  /** The form was taken, whether its dialog is still there or not. */
  always?: () => void;
}

/** The steps that follow on all of a registration's data. */
export const CONFIRMATIONS = [RegistrationStatus.smsVerification, RegistrationStatus.openMail];

/** Sends the forms of a dialog that opens accounts, and says what is wrong with them. Each dialog provides its own. */
@Service({ autoProvided: false })
export class RegistrationSender {
  private readonly camelCase = inject(UnderscoreToCamelCaseService);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly commands = commands();
  readonly isSending = this.commands.isSending;
  /** Waited at the server before this dialog sent anything. */
  private earlier?: string;

  /** Takes note of what the server said when the dialog opened. */
  begin(options: Options): void {
    this.earlier = markOf(options);
  }

  /** The form is closed until its outcome is there. Without a look-up it can't have opened anything. */
  async send<Answer>(
    form: FormGroup,
    command: Command<Answer>,
    lookUp?: LookUp,
  ): Promise<Result<Answer | Registered> | undefined> {
    if (this.isSending()) return undefined;
    form.markAllAsDirty();
    const open = pauseForm(form);
    const result = await this.commands.send<Answer | Registered, object>(
      command,
      lookUp
        ? {
            unknown: UNKNOWN_REGISTRATION,
            lookUp: () => this.lookUp(lookUp),
            always: ({ state }) => state === 'done' && lookUp.always?.(),
          }
        : { unknown: ANSWER_FAILED, notice: () => undefined },
    );
    open();
    if (result?.state === 'done') this.earlier = undefined;
    return result;
  }

  /** Leads to the first field that a "no" speaks of. Gives the words that no field shows. */
  explain(form: FormGroup, result: Exclude<Result<unknown>, { state: 'done' }>): { isShown: boolean; rest?: string } {
    const refusal = result.state === 'refused' ? result.refusal : undefined;
    const { rest } = showServerMessages(form, refusal);
    const isShown = Object.values(form.controls).some((control) => control.enabled && control.hasError(SERVER_SIDE));
    if (!isShown) return { isShown, rest: rest ?? result.message };
    afterNextRender(() => showFirstMark(this.element), { injector: this.injector });
    return { isShown, rest: serverMessage(refusal) };
  }

  /** What the lost answer must have said. Somebody else's registration may wait at the server, or an older one. */
  private lookUp({ read, steps, sent }: LookUp): Observable<Registered | false> {
    return read().pipe(
      map((options) => {
        const { status, user = {} } = options;
        const known = user as Partial<Record<string, string>>;
        const isSame = registeredFields.every((name) => {
          const value = known[this.camelCase.removeUnderscoresFromKey(name)];
          const own = sent?.get(name);
          return !value || !own || bare(own).endsWith(bare(value)) || bare(value).endsWith(bare(own));
        });
        if (!status || !steps.includes(status) || !isSame) return false;
        if (markOf(options) === this.earlier) throw new Error('The earlier registration looks just the same');
        return { smsVerification: status === RegistrationStatus.smsVerification, user: user as Registered['user'] };
      }),
    );
  }
}

const markOf = ({ status, user }: Options): string => JSON.stringify([status, user]);

/** Servers write numbers and names in their own way. */
const bare = (value: unknown): string =>
  String(value)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '');
