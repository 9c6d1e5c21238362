import {joinBytes} from '../../../../common/join-bytes';

/** A file as git keeps it, and the name by which it finds it. */
export interface PackedBlob {
  oid: string;
  packed: Uint8Array;
}

export async function packBlob(content: Uint8Array): Promise<PackedBlob> {
  const whole = joinBytes([new TextEncoder().encode(`blob ${content.length}\0`), content]);
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-1', whole));
  const stream = new Blob([whole]).stream().pipeThrough(new CompressionStream('deflate'));
  return {
    oid: Array.from(digest, byte => byte.toString(16).padStart(2, '0')).join(''),
    packed: new Uint8Array(await new Response(stream).arrayBuffer())
  };
}
