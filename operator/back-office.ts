import type { FastifyInstance } from 'fastify';
import type { Context } from './context.ts';

/**
 * Accounts, sessions, betslip, coupons, wallet and content.
 *
 * The server has registered cookies and multipart before. Any other body arrives in `request.body`
 * as a record, whatever its `Content-Type` says: JSON read, or the decoded fields of a form.
 */
export function registerBackOffice(_app: FastifyInstance, _context: Context): void | Promise<void> {}
