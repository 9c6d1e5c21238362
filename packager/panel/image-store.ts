import {LocalDatabase} from '../local-database';
import {Store} from '../page/store';
import {readAsArrayBuffer} from '../read-file';

interface StoredImage {
  id: string;
  /** Earlier versions stored the file itself. */
  data: ArrayBuffer | File;
  type: string;
  name: string;
}

const database = new LocalDatabase('p4-local-settings', 1, 'blobs');

/** An image of a project's settings: too large for the storage in which the others stand. */
export class ImageStore extends Store<File | null> {
  /** Once it holds what was stored. */
  readonly loaded: Promise<void>;
  #isChosen = false;
  #writing: Promise<void> = Promise.resolve();

  constructor(readonly key: string) {
    super(null);
    this.loaded = this.#read();
  }

  override set(file: File | null): void {
    this.#isChosen = true;
    super.set(file);
    // In the order of the choices, although reading a larger file takes longer.
    this.#writing = this.#writing.then(() => this.#write(file));
  }

  async #read(): Promise<void> {
    try {
      const found: StoredImage | undefined = await database.run('readonly', store => store.get(this.key));
      if (!found || this.#isChosen) return;
      const {data} = found;
      const {type, name} = data instanceof Blob ? data : found;
      super.set(new File([data], name, {type}));
    } catch (error) {
      console.warn('Stored image could not be read', error);
    }
  }

  async #write(file: File | null): Promise<void> {
    try {
      const record = file && {id: this.key, data: await readAsArrayBuffer(file), type: file.type, name: file.name};
      await database.run('readwrite', store => (record ? store.put(record) : store.delete(this.key)));
    } catch (error) {
      console.warn('Image could not be stored', error);
    }
  }
}
