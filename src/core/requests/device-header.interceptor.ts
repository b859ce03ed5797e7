import type { HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { DeviceTypeService } from '../device/device-type.service';
import { isForServices } from './services';

@Service()
export class DeviceHeaderInterceptor {
  private readonly deviceTypeService = inject(DeviceTypeService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    // Content documents go without the header `device`: phones would have to ask the operator's site for leave before
    // each one, and plain file servers give none.
    if (!isForServices(request)) return next(request);
    return next(request.clone({ setHeaders: { device: this.deviceTypeService.device } }));
  }
}
