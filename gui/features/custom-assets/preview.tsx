/*
 * Draws the side of the assets window that shows the selected file: a view of its content, a few
 * facts, and buttons to export or delete it. The format stored with the asset, and not its bytes,
 * decides between picture, sound, text and a hint. Deleting is left to the caller, which asks
 * first.
 */
import {Download, Eye, EyeOff, Trash2, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {FormattedMessage, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../ui/controls/empty-state';
import {getContentType, type CustomAsset} from '../../../project/custom-asset-manager';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useVm} from '../../base/reducers/app-state';
import {formatLoadSize} from '../../../common/size-text';
import {fileNameOf} from './folder-tree';
import {messages} from './messages';
import styles from './assets-modal.module.css';

/**
 * Counted in UTF-16 units, as string lengths are, and not in bytes.
 */
const MOST_TEXT = 5000;

/** What is in the chosen file, and what to do with it. */
export function AssetPreview({shown, onDelete}: {shown: CustomAsset | null; onDelete: (asset: CustomAsset) => void}) {
  if (!shown) {
    return (
      <aside className={styles.preview}>
        <Hint icon={Eye} text={messages.noSelection} />
      </aside>
    );
  }
  const {
    name,
    asset: {data, dataFormat, assetId}
  } = shown;
  const facts: Array<[MessageDescriptor, string]> = [
    [messages.path, `/${name}`],
    [messages.format, dataFormat],
    [messages.size, formatLoadSize(data.length)],
    [messages.checksum, assetId]
  ];
  // The folders are left out of the suggested name: "ab/7.txt" is saved as "7.txt".
  const save = (): void =>
    saveBlobAs(fileNameOf(name), new Blob([data as BlobPart], {type: getContentType(dataFormat)}));
  return (
    <aside className={styles.preview}>
      <Content key={name} asset={shown} />
      <dl>
        {facts.map(([label, value]) => [
          <dt key={label.id}>
            <FormattedMessage {...label} />
          </dt>,
          <dd key={`${label.id} value`} title={value}>
            {value}
          </dd>
        ])}
      </dl>
      <footer>
        <button type="button" className="button" onClick={save}>
          <Download size={16} />
          <FormattedMessage {...messages.export} />
        </button>
        <button type="button" className={`button ${styles.dangerous}`} onClick={() => onDelete(shown)}>
          <Trash2 size={16} />
          <FormattedMessage {...messages.deleteButton} />
        </button>
      </footer>
    </aside>
  );
}

const Hint = ({icon: Icon, text}: {icon: LucideIcon; text: MessageDescriptor}) => (
  <EmptyState icon={Icon} title={<FormattedMessage {...text} />} />
);

/**
 * The caller keys this by the file's name, so another file gets new elements and a playing sound
 * does not carry over.
 */
function Content({
  asset: {
    name,
    asset: {data, dataFormat}
  }
}: {
  asset: CustomAsset;
}): ReactNode {
  const {assetManager} = useVm().runtime;
  // Formats are compared in lower case, as formatOf stores them: "logo.PNG" arrives here as "png".
  if (/^(png|jpe?g|gif|bmp|webp|svg)$/.test(dataFormat)) {
    return (
      <div className={styles.picture}>
        <img src={assetManager.getObjectURL(name)} alt={name} />
      </div>
    );
  }
  if (/^(wav|mp3|ogg)$/.test(dataFormat)) return <audio controls src={assetManager.getObjectURL(name)} />;
  // Formats such as html, svg's relative xml, and js are shown as source text; React escapes it,
  // so nothing in it runs.
  if (/^(txt|json|csv|html|md|xml|js|css|plinken)$/.test(dataFormat)) return <pre>{beginningOf(data)}</pre>;
  return <Hint icon={EyeOff} text={messages.noPreview} />;
}

/**
 * Decodes just the first 15004 bytes, so a huge file costs no more than a small one. 5000 letters
 * of three bytes fill 15000, and the four extra bytes make a longer text exceed the limit and get
 * its ellipsis. A letter cut apart at the end of the bytes lies beyond the 5000 that are kept.
 */
function beginningOf(data: Uint8Array): string {
  // A letter takes three bytes at most, and those beyond come in pairs.
  const text = new TextDecoder().decode(data.subarray(0, 3 * MOST_TEXT + 4));
  return text.length > MOST_TEXT ? `${text.slice(0, MOST_TEXT)}\n…` : text;
}
