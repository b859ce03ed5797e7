import { Service } from '@angular/core';

@Service()
export class UserMediaService {
  getStream(constraints: MediaStreamConstraints): Promise<MediaStream> {
    return navigator.mediaDevices.getUserMedia(constraints);
  }
}
