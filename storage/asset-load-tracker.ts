/*
 * Shares the work of loading a project's assets and reports its progress to the runtime. Downloads
 * go through `loadAsset`, and `prepareReference` then runs what needs their result, with the two
 * caches sparing repeated decoding. Counters run from the start, but nothing is reported until
 * `finishDiscovery` is called. Failures count as finished, so that progress can still reach its
 * total.
 */
import type {AssetRecord, CostumeRecord} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';

type Phase = 'download' | 'prepare';

/** The assets of one project load: each is fetched and decoded once, however many costumes or sounds use it. */
export class AssetLoadTracker {
  /**
   * Holds promises and not results, so that a second request joins a download still under way.
   * Fulfilled ones stay, also those with null; failed ones are removed.
   */
  private readonly pendingAssets = new Map<string, Promise<AssetRecord | null>>();
  private readonly soundBuffers = new Map<string, Promise<unknown>>();
  private readonly images = new Map<string, Promise<unknown>>();
  private readonly downloads: Array<Promise<unknown>> = [];
  private finishedDownloads = 0;
  private preparations = 0;
  private finishedPreparations = 0;
  private isStarted = false;

  /** Costumes that nobody sees yet, where those may come later. */
  readonly unseen = new Set<CostumeRecord>();

  constructor(private readonly runtime: RuntimeInterface) {}

  /** What makes two assets of one type the same file; none when nothing is known of it. */
  static identity(md5ext?: string | null, assetId?: string | null, dataFormat?: string | null): string | null {
    // The full file name wins over id and format. 'ABC.SVG' gives 'abc.svg', the same as id 'abc'
    // with format 'SVG'; an id given by itself keeps its case.
    if (md5ext) return md5ext.toLowerCase();
    // Missing ids that were turned into text count as missing too; otherwise unrelated assets
    // would share the key 'undefined'.
    if (!assetId || assetId === 'undefined' || assetId === 'null') return null;
    return dataFormat ? `${assetId}.${dataFormat.toLowerCase()}` : assetId;
  }

  static key(type: {name: string} | string, identity: string): string {
    return `${typeof type === 'string' ? type : type.name}\0${identity}`;
  }

  loadAsset(
    type: {name: string} | string,
    identity: string | null,
    loader: () => Promise<AssetRecord | null>
  ): Promise<AssetRecord | null> {
    // Without an identity there is no key: the loader runs for each such call, and the result is
    // not shared.
    const key = identity && AssetLoadTracker.key(type, identity);
    const known = key && this.pendingAssets.get(key);
    if (known) return known;
    // Starting from a resolved promise turns a synchronous throw of the loader into a rejection,
    // and runs the loader only after the download is registered.
    const download = Promise.resolve().then(loader);
    if (key) this.pendingAssets.set(key, download);
    this.downloads.push(download);
    const settle = (): void => {
      this.finishedDownloads++;
      this.report('download');
    };
    // This branch handles the rejection for the bookkeeping only; the caller still gets it from
    // `download`. Removing the entry lets a later request try again.
    download.then(settle, () => {
      if (key && this.pendingAssets.get(key) === download) this.pendingAssets.delete(key);
      settle();
    });
    return download;
  }

  /** Runs the preparation when the download has settled, well or not. */
  async prepareReference<T>(
    download: Promise<AssetRecord | null>,
    preparation: (download: Promise<AssetRecord | null>) => Promise<T>
  ): Promise<T> {
    // Counted before the wait, so that the total includes preparations whose download is still
    // running.
    this.preparations++;
    // The error is swallowed only for the wait. The preparation receives the original promise and
    // meets the failure itself, so it can choose a substitute.
    await download.catch(() => null);
    try {
      return await preparation(download);
    } finally {
      this.finishedPreparations++;
      this.report('prepare');
    }
  }

  cacheSoundBuffer<T>(
    type: {name: string} | string,
    assetId: string,
    _dataFormat: string,
    decoder: () => Promise<T>
  ): Promise<T> {
    return remember(this.soundBuffers as Map<string, Promise<T>>, AssetLoadTracker.key(type, assetId), decoder);
  }

  cacheImage<T>(asset: AssetRecord, decoder: () => Promise<T>): Promise<T> {
    return remember(
      this.images as Map<string, Promise<T>>,
      AssetLoadTracker.key(asset.assetType, asset.assetId),
      decoder
    );
  }

  /** Every asset of the project is known now, so progress means something. */
  finishDiscovery(): void {
    this.isStarted = true;
    this.report('download');
    // One more report once the downloads known by now have settled, so the last phase is announced
    // even if no preparation ran.
    void Promise.allSettled(this.downloads).then(() => this.report('prepare'));
  }

  /**
   * The phase selects its own pair of counts, while the overall pair adds both: 3 of 4 downloads
   * and 1 of 4 preparations make 4 of 8.
   */
  private report(phase: Phase): void {
    if (!this.isStarted) return;
    const counts = {
      download: {completed: this.finishedDownloads, total: this.downloads.length},
      prepare: {completed: this.finishedPreparations, total: this.preparations}
    };
    this.runtime.finishedAssetRequests = this.finishedDownloads;
    this.runtime.totalAssetRequests = this.downloads.length;
    this.runtime.emitAssetProgress({
      phase,
      ...counts[phase],
      overallCompleted: this.finishedDownloads + this.finishedPreparations,
      overallTotal: this.downloads.length + this.preparations
    });
  }
}

/**
 * Stores the promise before it settles, so simultaneous callers share one run. A failure is
 * dropped from the cache, and the next request calls `make` again.
 */
function remember<T>(cache: Map<string, Promise<T>>, key: string, make: () => Promise<T>): Promise<T> {
  let value = cache.get(key);
  if (!value) {
    value = make();
    cache.set(key, value);
    value.catch(() => cache.delete(key));
  }
  return value;
}
