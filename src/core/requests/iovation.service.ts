import { Service } from '@angular/core';

interface Blackbox {
  blackbox: string;
  finished: boolean;
}

/** Globals of the external fraud-prevention script. They are missing until a page has loaded the script. */
interface BlackboxScript {
  IGLOO?: { getBlackbox?: () => Blackbox };
  ioGetBlackbox?: () => Blackbox;
  fpGetBlackbox?: () => Blackbox;
}

/** Adds the device's fingerprint to registration forms, to prevent fraud. */
@Service()
export class IovationService {
  private readonly script = globalThis as BlackboxScript;

  getBlackbox(): Blackbox | undefined {
    return attempt(() =>
      this.script.IGLOO?.getBlackbox ? this.script.IGLOO.getBlackbox() : this.script.ioGetBlackbox?.(),
    );
  }

  getFpBlackbox(): Blackbox | undefined {
    return attempt(() => (this.script.IGLOO?.getBlackbox ? undefined : this.script.fpGetBlackbox?.()));
  }

  extendFormData(formData: FormData): FormData {
    const own = this.getBlackbox();
    const other = own ? undefined : this.getFpBlackbox();
    if (own) append(formData, 'io_blackbox', own);
    if (other) append(formData, 'io_fp_blackbox', other);
    return formData;
  }
}

function append(formData: FormData, name: string, { blackbox, finished }: Blackbox): void {
  formData.append(name, blackbox);
  formData.append(`${name}_finished`, String(finished));
}

/** If the external script fails, the player must still be able to register. */
function attempt<T>(ask: () => T): T | undefined {
  try {
    return ask();
  } catch {
    return undefined;
  }
}
