import { Service } from '@angular/core';
import { SelectDialogService } from '../../../ui/forms/select-dialog.service';

/**
 * Connects the selects in the settings with the dialog that shows their options. The section has an instance of its
 * own.
 */
@Service({ autoProvided: false })
export class EditProfileService extends SelectDialogService {}
