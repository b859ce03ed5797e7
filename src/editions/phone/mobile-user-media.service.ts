import { Service } from '@angular/core';
import { type AndroidPermission, native } from '../../native/bridge';
import { UserMediaService } from '../../core/device/user-media.service';

/** Android asks the user before the web view may use the camera or the microphone. */
@Service()
export class MobileUserMediaService extends UserMediaService {
  override async getStream(constraints: MediaStreamConstraints): Promise<MediaStream> {
    const permissions: AndroidPermission[] = [];
    if (constraints.video) permissions.push('CAMERA');
    if (constraints.audio) permissions.push('RECORD_AUDIO');
    if (!(await native.requestPermissions(permissions)))
      // Has the same name as the web view's own refusal, so that screens show the same message.
      throw Object.assign(new Error('request android permission reject'), { name: 'NotAllowedError' });
    return super.getStream(constraints);
  }
}
