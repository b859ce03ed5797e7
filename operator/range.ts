import type { FastifyReply, FastifyRequest } from 'fastify';

/**
 * Returns the rows that the request's `Range` header asks for. Clients send this header without a unit ("=0-59"), and
 * read the full length of the list from `Content-Range`.
 */
export function ranged<T>(rows: readonly T[], request: FastifyRequest, reply: FastifyReply): T[] {
  const asked = /^[a-z]*=?(\d+)-(\d+)$/.exec(request.headers.range ?? '');
  const first = asked ? Number(asked[1]) : 0;
  const page = rows.slice(first, asked ? Number(asked[2]) + 1 : undefined);
  reply.header('Content-Range', `${first}-${first + Math.max(page.length - 1, 0)}/${rows.length}`);
  return page;
}
