import {spawn} from 'node:child_process';
import type {Readable} from 'node:stream';

/** A screen in memory, for real windows where there is none, or where they would be in the way. */
export interface Screen {
  /** For `DISPLAY`. */
  readonly name: string;
  close(): void;
}

export async function openScreen(size = '1920x1080'): Promise<Screen> {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${size}x24`, '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe']
  });
  const number = await new Promise<string>((resolve, reject) => {
    server.on('error', () => reject(new Error('Xvfb is needed: apt-get install xvfb')));
    server.on('exit', code => reject(new Error(`Xvfb ended with ${code}`)));
    (server.stdio[3] as Readable).once('data', text => resolve(String(text).trim()));
  });
  return {name: `:${number}`, close: () => void server.kill()};
}
