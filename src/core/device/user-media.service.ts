import { Service } from '@angular/core';

/** Opens the camera or the microphone. */
@Service()
export class UserMediaService {
  getStream(constraints: MediaStreamConstraints): Promise<MediaStream> {
    return navigator.mediaDevices.getUserMedia(constraints);
  }
}
