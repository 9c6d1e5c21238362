/*
 * Writes the scripts through which the packaged page gets at its project, either from base85 text
 * in the page or by request from files beside it. Two choices are combined: how the project file
 * arrives, and whether its assets are then looked up in that archive or requested singly. Both end
 * in one `getProjectData` function, which the run script calls. The written code uses
 * `scaffolding`, `setProgress`, `interpolate` and `handleError` from the start script and must
 * therefore stand after it.
 */
import type {DownloadedProject} from '../project/downloaded-project';
import type {PackagerTarget} from '../options';
import {encodeBase85, encodedLength} from './base85';
import type {LargePart, PagePart} from './encode-page';

/** Bytes in each element of the page. A multiple of four, so that only the last one is filled up. */
const CHUNK = 262144;
/**
 * Written into the page as a number. Archive reads and web requests for assets both queue behind
 * it there.
 */
const MAX_CONCURRENT_ASSET_LOADS = 50;

type Project = Pick<DownloadedProject, 'type' | 'arrayBuffer'>;

/** The scripts with which the page gets at its project: they define `getProjectData`. */
export function generateGetProjectData(project: Project, target: PackagerTarget): PagePart[] {
  // Has to agree with the packager's list of files, which unpacks an sb3 into `assets/` for all
  // targets but these two.
  const isWhole = target === 'html' || target === 'zip-one-asset';
  const isUnpacked = project.type === 'sb3' && !isWhole;
  // A project that is not an sb3 takes FROM_SITE even inside an 'html' page, because that variant
  // returns the loaded bytes as they are and looks for no `project.json`.
  const assets = project.type === 'sb3' && isWhole ? FROM_ARCHIVE : FROM_SITE;
  // Where the progress bar stands when the project file is there; assets fill the rest up to 0.98.
  // With half of them loaded, an unpacked project shows 0.2 + 0.5 × 0.78 = 0.59, a whole one 0.75
  // + 0.5 × 0.23 = 0.865.
  const bytesArrive = isUnpacked ? 0.2 : 0.75;
  const script = (load: string): string => `  <script>${writeGetProjectData(load, assets, bytesArrive)}</script>\n`;
  if (target !== 'html') {
    return [script(loadFromSite(isUnpacked ? './assets/project.json' : './project.zip', bytesArrive))];
  }
  const bytes = new Uint8Array(project.arrayBuffer);
  // The decoder must precede the chunks, since each chunk's element calls `decodeChunk` as soon as
  // the browser has parsed it.
  return [`  <script>${writeDecoder(bytes.length)}</script>\n`, writeChunks(bytes), script(loadFromPage(bytes.length))];
}

/**
 * Sums up its length before anything is encoded, so that the text can be written straight into the
 * page's bytes. `length` and `writeTo` count the same pieces and must be changed together. An
 * empty project gives no chunks.
 */
function writeChunks(bytes: Uint8Array): LargePart {
  const encoder = new TextEncoder();
  const start = encoder.encode('<script data="');
  // The call names the true number of bytes, because the text of the last chunk is filled up to a
  // whole group.
  const endOf = (size: number): Uint8Array => encoder.encode(`">decodeChunk(${size})</script>\n`);
  const chunks: Array<{chunk: Uint8Array; end: Uint8Array}> = [];
  // 600,000 bytes give chunks of 262,144, 262,144 and 75,712. Each is a view of the project's
  // memory, not a copy.
  for (let at = 0; at < bytes.length; at += CHUNK) {
    const chunk = bytes.subarray(at, at + CHUNK);
    chunks.push({chunk, end: endOf(chunk.length)});
  }
  return {
    length: chunks.reduce((sum, {chunk, end}) => sum + start.length + encodedLength(chunk.length) + end.length, 0),
    writeTo(page, at) {
      for (const {chunk, end} of chunks) {
        page.set(start, at);
        encodeBase85(chunk, page, at + start.length);
        at += start.length + encodedLength(chunk.length);
        page.set(end, at);
        at += end.length;
      }
    }
  };
}

/**
 * Five characters, lowest digit first, make four bytes in little-endian order: '+****' has the
 * digits 1, 0, 0, 0, 0 and yields the bytes 1, 0, 0, 0. '(' and ')' are read as 18 and 20, the
 * digits that '<' and '>' would have, so the text can do without those two. The buffer is rounded
 * up, 10 bytes to 12, because the last group also writes four. The 0.75 equals `bytesArrive` of
 * whole projects.
 */
const writeDecoder = (length: number): string => `
    const base85digits = new Uint8Array(127);
    for (let code = 0x2a; code < 0x7f; code++) base85digits[code] = code - 0x2a;
    base85digits[0x28] = 18;
    base85digits[0x29] = 20;
    const base85decode = (text, buffer, offset) => {
      const digits = base85digits;
      const view = new DataView(buffer, offset, Math.floor((text.length * 4) / 5));
      for (let i = 0, at = 0; i < text.length; i += 5, at += 4) {
        view.setUint32(
          at,
          digits[text.charCodeAt(i)] +
            digits[text.charCodeAt(i + 1)] * 85 +
            digits[text.charCodeAt(i + 2)] * 7225 +
            digits[text.charCodeAt(i + 3)] * 614125 +
            digits[text.charCodeAt(i + 4)] * 52200625,
          true
        );
      }
    };
    let projectDecodeBuffer = new ArrayBuffer(${Math.ceil(length / 4) * 4});
    let projectDecodeIndex = 0;
    const decodeChunk = (size) => {
      try {
        const element = document.currentScript;
        base85decode(element.getAttribute('data'), projectDecodeBuffer, projectDecodeIndex);
        element.remove();
        projectDecodeIndex += size;
        setProgress(interpolate(0.1, 0.75, projectDecodeIndex / ${length}));
      } catch (error) {
        handleError(error);
      }
    };
  `;

/**
 * The view ends at the true length and so leaves out the filling of the last group. As the buffer
 * is let go, this works for one call.
 */
const loadFromPage = (length: number): string => `() => {
      const buffer = projectDecodeBuffer;
      // Only the project may keep the memory.
      projectDecodeBuffer = null;
      return Promise.resolve(new Uint8Array(buffer, 0, ${length}));
    }`;

/**
 * The bar moves only if the server tells the total size. Otherwise it waits for the first assets.
 */
const loadFromSite = (address: string, end: number): string => `() => new Promise((resolve, reject) => {
      const request = new XMLHttpRequest();
      const fail = () => reject(new Error(
        location.protocol === 'file:'
          ? 'Zip environment must be used from a website, not from a file URL.'
          : 'Request to load project data failed.'
      ));
      request.onload = () => {
        // Applications answer without a status.
        if (request.status === 0 || (request.status >= 200 && request.status < 300)) resolve(new Uint8Array(request.response));
        else fail();
      };
      request.onerror = fail;
      request.onprogress = (event) => {
        if (event.lengthComputable) setProgress(interpolate(0.1, ${end}, event.loaded / event.total));
      };
      request.responseType = 'arraybuffer';
      request.open('GET', ${JSON.stringify(address)});
      request.send();
    })`;

/**
 * The outer function runs as soon as the script does, so the asset sources are registered before
 * the run script asks for the project. Only the function it returns starts loading.
 */
const writeGetProjectData = (load: string, assets: string, assetsArrive: number): string => `
    const getProjectData = (() => {
      const {storage, vm} = scaffolding;
      storage.onprogress = (total, loaded) => setProgress(interpolate(${assetsArrive}, 0.98, loaded / total));

      // Else all files would be in memory at once.
      const MAX_CONCURRENT_ASSET_LOADS = ${MAX_CONCURRENT_ASSET_LOADS};
      const queue = new Scaffolding.ConcurrencyLimiter(async (job) => {
        // Not inside the call that asks for it.
        await null;
        return job();
      }, MAX_CONCURRENT_ASSET_LOADS);
      const inTurn = (job) => queue.do(job);

      const loadProjectFile = ${load};
      ${assets}
    })();
  `;

/**
 * `archive` is set before the project's JSON is handed back, because the player asks for assets
 * while it loads that. After 'PROJECT_LOADED' it is dropped to free the memory, and later requests
 * to this helper fail.
 */
const FROM_ARCHIVE = `
      let archive = null;
      vm.runtime.on('PROJECT_LOADED', () => {
        archive = null;
      });
      storage.addHelper({
        load: async (assetType, assetId, dataFormat) => {
          if (!archive) throw new Error('Zip is not loaded or has been closed');
          const path = assetId + '.' + dataFormat;
          const file = archive.find(path);
          if (!file) throw new Error('Asset is not in zip: ' + path);
          const bytes = await inTurn(() => file.read());
          return storage.createAsset(assetType, dataFormat, bytes, assetId);
        }
      });
      return async () => {
        archive = await Scaffolding.ZipArchive.open(await loadProjectFile());
        const file = archive.find('project.json');
        if (!file) throw new Error('project.json is not in zip');
        return file.read();
      };`;

/**
 * `filter(Boolean)` leaves out asset types that the player's storage does not know. The web
 * helper's own `load` is wrapped so that requests pass through the limiter, and it is bound to
 * keep its `this`.
 */
const FROM_SITE = `
      const {ImageVector, ImageBitmap, Sound, Font, CustomAsset} = storage.AssetType;
      storage.addWebStore(
        [ImageVector, ImageBitmap, Sound, Font, CustomAsset].filter(Boolean),
        (asset) => new URL('./assets/' + asset.assetId + '.' + asset.dataFormat, location.href).href
      );
      if (storage.webHelper && storage.webHelper.load) {
        const load = storage.webHelper.load.bind(storage.webHelper);
        storage.webHelper.load = (...asked) => inTurn(() => load(...asked));
      }
      return loadProjectFile;`;
