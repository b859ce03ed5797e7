import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

const THROUGH_DOOR = new HttpContextToken(() => false);

/** Options of the requests that log somebody in or out. All others wait while somebody is logging in or out. */
export const throughDoor = () => ({ loadingBar: true, context: new HttpContext().set(THROUGH_DOOR, true) });

export const isThroughDoor = (request: HttpRequest<unknown>): boolean => request.context.get(THROUGH_DOOR);
