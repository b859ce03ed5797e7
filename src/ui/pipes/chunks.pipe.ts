import { Pipe, type PipeTransform } from '@angular/core';

/** Cuts a list into rows of `size`; the last one holds the rest. */
@Pipe({ name: 'chunks' })
export class ChunksPipe implements PipeTransform {
  transform<T>(list: readonly T[], size: number): T[][] {
    return Array.from({ length: Math.ceil(list.length / size) }, (_, row) => list.slice(row * size, (row + 1) * size));
  }
}
