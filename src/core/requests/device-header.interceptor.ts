import type { HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { DeviceTypeService } from '../device/device-type.service';
import { isForServices } from './services';

@Service()
export class DeviceHeaderInterceptor {
  private readonly deviceTypeService = inject(DeviceTypeService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    // Content documents may come from another origin. There, the `device` header would trigger a CORS preflight, which
    // plain file servers don't allow.
    if (!isForServices(request)) return next(request);
    return next(request.clone({ setHeaders: { device: this.deviceTypeService.device } }));
  }
}
