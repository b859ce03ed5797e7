import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

const THROUGH_DOOR = new HttpContextToken(() => false);

/** Options of a request that is made at the door. All others wait there while somebody is passing. */
export const throughDoor = () => ({ loadingBar: true, context: new HttpContext().set(THROUGH_DOOR, true) });

export const isThroughDoor = (request: HttpRequest<unknown>): boolean => request.context.get(THROUGH_DOOR);
