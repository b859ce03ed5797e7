import { environment } from '../../environments/environment';

/**
 * Switches idempotency keys off for the rest of the test. The app then sends each command only once. After a lost
 * response, it checks at once what the server did.
 */
export function withoutKeys(): void {
  environment.idempotencyKeys = false;
  onTestFinished(() => void (environment.idempotencyKeys = true));
}
