import { environment } from '../../environments/environment';

/**
 * For the rest of this test the services don't support idempotency keys: nothing is sent again, and a lost answer is
 * looked up at once.
 */
export function withoutKeys(): void {
  environment.idempotencyKeys = false;
  onTestFinished(() => void (environment.idempotencyKeys = true));
}
