/*
 * Offers a finished file as a link that saves it under its own name and tells its size. On
 * ChromeOS an HTML file gets a button as well, which packs the same blob into a zip archive within
 * the page and saves that.
 */
import {Download} from 'lucide-react';
import {useState} from 'react';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {useTranslation} from '../locales/translate';
import {Card} from './card';
import styles from './download-item.module.css';
import {isChromeOS} from './environment';

interface DownloadItemProps {
  name: string;
  url: string;
  blob: Blob;
}

/**
 * Megabytes of a million bytes: 1,234,567 bytes become "1.23MB".
 */
const inMegabytes = ({size}: Blob): string => `${(size / 1_000_000).toFixed(2)}MB`;

/** A finished file. */
export function DownloadItem({name, url, blob}: DownloadItemProps) {
  const translate = useTranslation();
  return (
    <Card center>
      <a className={styles.link} href={url} download={name}>
        <Download size={16} />
        {translate('downloads.link', {size: inMegabytes(blob), filename: name})}
      </a>
      {isChromeOS && name.endsWith('.html') && <ZippedDownload name={name} blob={blob} />}
    </Card>
  );
}

/** Some managed Chromebooks refuse to save HTML files. */
function ZippedDownload({name, blob}: Omit<DownloadItemProps, 'url'>) {
  const [isWorking, setIsWorking] = useState(false);
  const save = async (): Promise<void> => {
    setIsWorking(true);
    try {
      // Loaded at the first press, so that the page does not carry the archive code for those who
      // never need it.
      const {writeZip} = await import('../../storage/zip-archive');
      const data = new Uint8Array(await blob.arrayBuffer());
      const archive = await writeZip([{name, data, compression: 'DEFLATE'}]);
      // "game.html" is saved as "game.zip", while the file inside keeps its full name.
      saveBlobAs(name.replace(/\.html$/, '.zip'), new Blob([archive], {type: 'application/zip'}));
    } catch (error) {
      console.error(error);
    } finally {
      // Also after a failure, so that the button can be pressed again.
      setIsWorking(false);
    }
  };
  return (
    <button type="button" className={styles.workaround} disabled={isWorking} onClick={() => void save()}>
      {useTranslation()('downloads.useWorkaround')}
    </button>
  );
}
