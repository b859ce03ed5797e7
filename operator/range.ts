import type { FastifyReply, FastifyRequest } from 'fastify';

/** The asked rows of a list. Clients send the range without a unit ("=0-59"); the pager reads the total. */
export function ranged<T>(rows: readonly T[], request: FastifyRequest, reply: FastifyReply): T[] {
  const asked = /^[a-z]*=?(\d+)-(\d+)$/.exec(request.headers.range ?? '');
  const first = asked ? Number(asked[1]) : 0;
  const page = rows.slice(first, asked ? Number(asked[2]) + 1 : undefined);
  reply.header('Content-Range', `${first}-${first + Math.max(page.length - 1, 0)}/${rows.length}`);
  return page;
}
