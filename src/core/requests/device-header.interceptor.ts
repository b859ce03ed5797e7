import type { HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { DeviceTypeService } from '../device/device-type.service';
import { isForServices } from './services';

@Service()
export class DeviceHeaderInterceptor {
  private readonly deviceTypeService = inject(DeviceTypeService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    // Content documents are requested without the header `device`: with it, phones would have to ask the operator's
    // site for permission before each request (CORS), and plain file servers don't grant it.
    if (!isForServices(request)) return next(request);
    return next(request.clone({ setHeaders: { device: this.deviceTypeService.device } }));
  }
}
