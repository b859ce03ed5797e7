import type { FastifyRequest } from 'fastify';

export interface SentFile {
  name: string;
  type: string;
  bytes: number;
}

export interface SentForm {
  texts: Record<string, string>;
  files: Record<string, SentFile>;
}

const LARGEST = 60 * 1024 * 1024;

/** Reads a multipart body. Only the name, type and size of each file are kept. */
export async function readMultipart(request: FastifyRequest): Promise<SentForm> {
  const form: SentForm = { texts: {}, files: {} };
  if (!request.isMultipart()) return form;
  for await (const part of request.parts({ limits: { fileSize: LARGEST } })) {
    if (part.type === 'field') {
      const text = String(part.value);
      // The browser sends a missing value as the text "undefined" or "null".
      if (text !== 'undefined' && text !== 'null') form.texts[part.fieldname] = text;
      continue;
    }
    let bytes = 0;
    for await (const chunk of part.file) bytes += (chunk as Buffer).length;
    form.files[part.fieldname] = { name: part.filename, type: part.mimetype, bytes };
  }
  return form;
}
