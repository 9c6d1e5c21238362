import {base64ToUint8Array} from '../../common/base64';
import {readAsDataUrl} from '../../common/data-url';
import {decodePicture} from '../../common/decode-picture';
import {pageText} from '../locales/page-text';
import {isMentionedInLocalStorage} from '../preferences/local-storage';
import {deletePicture, loadPicture, savePicture} from '../preferences/setting-pictures';

/** Before the name of a picture in the store; anything else is an address of the web. */
const STORED = 'ov-picture:';
/** Such names in a text; splitting it keeps them. */
export const STORED_PICTURES = new RegExp(`(${STORED}[\\da-f]+)`, 'g');
/** No photo is kept larger than a screen shows it: wallpapers follow the user's account, each time as a whole. */
const LONGEST_SIDE = 2560;
const COPY_SIDES = [480, 360, 240, 160, 80];
const LONGEST_COPY = 6000;
/** By then the theme is stored that does without it. */
const UNTIL_FORGOTTEN = 2000;

export const isStoredPicture = (url: string): boolean => url.startsWith(STORED);

/** Fails for a file that is no picture. */
export const keepPicture = async (file: Blob): Promise<string> => STORED + (await savePicture(await fitted(file)));

async function fitted(file: Blob): Promise<Blob> {
  const {naturalWidth, naturalHeight} = await decodePicture(file);
  const scale = LONGEST_SIDE / Math.max(naturalWidth, naturalHeight);
  return scale < 1 && (await isPhoto(file)) ? scaled(file, scale) : file;
}

/** Neither a drawing nor an animation. */
async function isPhoto(file: Blob): Promise<boolean> {
  if (!(await ImageDecoder.isTypeSupported(file.type))) return false;
  const decoder = new ImageDecoder({data: await file.arrayBuffer(), type: file.type});
  try {
    await decoder.tracks.ready;
    return !decoder.tracks.selectedTrack!.animated;
  } finally {
    decoder.close();
  }
}

async function scaled(photo: Blob, scale: number): Promise<Blob> {
  const image = await createImageBitmap(photo);
  const canvas = new OffscreenCanvas(Math.round(image.width * scale), Math.round(image.height * scale));
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  return canvas.convertToBlob({type: 'image/webp', quality: 0.85});
}

const shown = new Map<string, Promise<string>>();

/** The address under which the page can show a wallpaper. Empty when its picture is not here any more. */
export function addressOf(url: string): string | Promise<string> {
  if (!isStoredPicture(url)) return url;
  if (!shown.has(url)) {
    const address = loadPicture(url.slice(STORED.length)).then(picture =>
      picture ? URL.createObjectURL(picture) : ''
    );
    shown.set(
      url,
      address.catch(() => '')
    );
  }
  return shown.get(url)!;
}

/** Deletes an uploaded picture, unless a theme or another setting still names it. */
export function forgetPicture(url: string): void {
  if (!isStoredPicture(url)) return;
  setTimeout(() => {
    if (!isMentionedInLocalStorage(url)) deletePicture(url.slice(STORED.length)).catch(() => {});
  }, UNTIL_FORGOTTEN);
}

/**
 * The picture itself in place of its name, for a theme that leaves this machine: whole, or small. Empty when there is none
 * of this name; fails when that cannot be told.
 */
export async function portableUrl(url: string, isSmall: boolean): Promise<string> {
  if (!isStoredPicture(url)) return url;
  const picture = await loadPicture(url.slice(STORED.length));
  if (!picture) return '';
  return isSmall ? smallCopy(await shrink(picture)) : readAsDataUrl(picture);
}

/** The other way round: a picture that came whole is kept in the store. Empty when it is none; fails if there is no room. */
export async function adoptUrl(url: string): Promise<string> {
  if (!url.startsWith('data:')) return url;
  let picture: Blob;
  try {
    picture = await fitted(blobOfData(url));
  } catch {
    return '';
  }
  return STORED + (await savePicture(picture));
}

/** Puts a question to the user. */
export type Ask = (question: string) => boolean | Promise<boolean>;
const request = {credentials: 'omit', referrerPolicy: 'no-referrer'} as const;
/** Fetches what the user has allowed. */
export type Load = (url: string, options: typeof request) => Promise<Response>;

/**
 * The same for what a stranger's theme names. Its address in the web would tell the stranger of every later start, so the
 * picture is loaded once, if the user agrees, and kept. Empty when there is none to show.
 */
export async function adoptForeignUrl(url: string, ask: Ask, load: Load = fetch): Promise<string> {
  if (!url || url.startsWith('data:') || isStoredPicture(url)) return adoptUrl(url).catch(() => '');
  const address = URL.parse(url);
  if (!address || !/^https?:$/.test(address.protocol)) return '';
  if (!(await ask(pageText(question, {host: address.host})))) return '';
  try {
    const answer = await load(address.href, request);
    return answer.ok ? await keepPicture(await answer.blob()) : '';
  } catch {
    return '';
  }
}
const question = {
  id: 'ov.themes.loadWallpaper',
  defaultMessage: 'The theme shows a picture from {host}. Load it from there once?'
};

function blobOfData(url: string): Blob {
  const [, type, coding, data = ''] = /^data:([\w/+.-]*)[^,]*?(;base64)?,(.*)$/s.exec(url) ?? [];
  const bytes = coding ? base64ToUint8Array(data) : decodeURIComponent(data);
  return new Blob([bytes], {type});
}

/** A photo is decoded beside the page's own work, which would stand still for half a second; a drawing cannot be. */
const shrink = (picture: Blob): Promise<CanvasImageSource & {width: number; height: number}> =>
  createImageBitmap(picture, {resizeWidth: COPY_SIDES[0], resizeQuality: 'medium'}).catch(() => decodePicture(picture));

/** As large as a comment of a project allows, which other editors cut after 8,000 characters. */
function smallCopy(image: CanvasImageSource & {width: number; height: number}): string {
  // A drawing may have no size of its own.
  const [width, height] = [image.width || COPY_SIDES[0], image.height || COPY_SIDES[0]];
  for (const longest of COPY_SIDES) {
    const canvas = document.createElement('canvas');
    const scale = Math.min(1, longest / Math.max(width, height));
    [canvas.width, canvas.height] = [width, height].map(side => Math.max(1, Math.round(side * scale)));
    canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
    const url = canvas.toDataURL('image/webp', 0.5);
    if (url.length <= LONGEST_COPY) return url;
  }
  return '';
}
