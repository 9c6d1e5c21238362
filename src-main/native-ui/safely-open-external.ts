import {desktop} from '../desktop';

const ALLOWED_PROTOCOLS = ['http:', 'https:', 'mailto:'];

/** The only way for an address to leave the application. Anything but web and mail is dropped without a word. */
export async function safelyOpenExternal(url: string): Promise<void> {
  if (!URL.canParse(url) || !ALLOWED_PROTOCOLS.includes(new URL(url).protocol)) return;
  await desktop()
    .openOutside(url)
    .catch(error => console.error('Could not open outside:', error));
}
