import type { HttpHandlerFn, HttpRequest } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { DeviceTypeService } from '../device/device-type.service';

@Service()
export class DeviceHeaderInterceptor {
  private readonly deviceTypeService = inject(DeviceTypeService);

  intercept(request: HttpRequest<unknown>, next: HttpHandlerFn) {
    return next(request.clone({ setHeaders: { device: this.deviceTypeService.device } }));
  }
}
