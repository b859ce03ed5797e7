import { Service } from '@angular/core';
import { SelectDialogService } from '../../../ui/forms/select-dialog.service';

/**
 * Connects the select fields in the settings with the dialog that shows their options. All settings pages share one
 * instance.
 */
@Service({ autoProvided: false })
export class EditProfileService extends SelectDialogService {}
