/**
 * The bytes of a file, as a value for a page, which gets a byte array. This process has no need to hold them: new memory
 * for a large project takes longer than copying it on the disk.
 */
export class FileBytes {
  constructor(
    readonly path: string,
    readonly length: number
  ) {}
}
