import { Service } from '@angular/core';
import { SelectDialogService } from '../../../ui/forms/select-dialog.service';

/** The section's own line between its selects and the dialog with their options. */
@Service({ autoProvided: false })
export class EditProfileService extends SelectDialogService {}
