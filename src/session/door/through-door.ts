import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

const THROUGH_DOOR = new HttpContextToken(() => false);

/**
 * Options for requests that log somebody in or out. The session's other requests wait until the login or logout is
 * over.
 */
export const throughDoor = () => ({ loadingBar: true, context: new HttpContext().set(THROUGH_DOOR, true) });

export const isThroughDoor = (request: HttpRequest<unknown>): boolean => request.context.get(THROUGH_DOOR);
