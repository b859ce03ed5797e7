import { Service } from '@angular/core';
import { SelectDialogService } from '../../../ui/forms/select-dialog.service';

/**
 * Connects the selects in the settings with the dialog that shows their options. All pages of the settings share one
 * instance.
 */
@Service({ autoProvided: false })
export class EditProfileService extends SelectDialogService {}
