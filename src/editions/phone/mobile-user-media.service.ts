import { Service } from '@angular/core';
import { type AndroidPermission, native } from '../../native/bridge';
import { UserMediaService } from '../../core/device/user-media.service';

/** Requests the Android permissions without which the web view can't use the camera or the microphone. */
@Service()
export class MobileUserMediaService extends UserMediaService {
  override async getStream(constraints: MediaStreamConstraints): Promise<MediaStream> {
    const permissions: AndroidPermission[] = [];
    if (constraints.video) permissions.push('CAMERA');
    if (constraints.audio) permissions.push('RECORD_AUDIO');
    if (!(await native.requestPermissions(permissions)))
      // The QR code scanner recognises a refused permission by the name `NotAllowedError`.
      throw Object.assign(new Error('request android permission reject'), { name: 'NotAllowedError' });
    return super.getStream(constraints);
  }
}
