/*
 * Draws one restore point as a table row with its picture, title, type, time, size and buttons.
 * What the buttons do comes from the parent as callbacks, and so does the flag that holds back
 * some of them. Only the thumbnail has state: it loads its picture by the point's id and gives the
 * URL back when it goes.
 */
import {Download, ImageOff, RotateCcw, Trash2} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {restorePointAPI} from '../../../storage/restore-point-api';
import {TYPE_MANUAL, type RestorePoint} from '../../../storage/restore-point-metadata';
import {guiLog} from '../../../ui/desktop/gui-log';
import {Spinner} from '../../../ui/controls/spinner';
import {formatLoadSize} from '../../../common/size-text';
import styles from '../project-windows.module.css';
import {shownTitle} from './shown-title';

const messages = defineMessages({
  restore: {id: 'zp.restorePoints.restore', defaultMessage: 'Restore'},
  export: {id: 'zp.restorePoints.export', defaultMessage: 'Export'},
  delete: {id: 'zp.restorePoints.delete', defaultMessage: 'Delete'},
  manual: {id: 'zp.restorePoints.manual', defaultMessage: 'Manual'},
  automatic: {id: 'zp.restorePoints.automatic', defaultMessage: 'Automatic'}
});

interface Props {
  point: RestorePoint;
  isExporting: boolean;
  onRestore: () => void;
  onExport: () => void;
  onRemove: () => void;
}

export function RestorePointRow({point, isExporting, onRestore, onExport, onRemove}: Props) {
  const intl = useIntl();
  const {formatMessage, formatDate} = intl;
  const {id, type, created, projectSize, thumbnailSize} = point;
  const title = shownTitle(point.title, intl);
  const assets = Object.values(point.assets);
  // Assets count in full here, even if other points hold them too. A project of 2000 bytes with a
  // thumbnail of 500 and assets of 300 and 200 gives 3000.
  const size = assets.reduce((sum, bytes) => sum + bytes, projectSize + thumbnailSize);
  // A point cannot be deleted or exported again while its export runs; restoring stays possible.
  // The texts serve as React keys below, so they have to differ.
  const buttons = [
    {text: formatMessage(messages.restore), Icon: RotateCcw, run: onRestore},
    {text: formatMessage(messages.export), Icon: Download, run: onExport, disabled: isExporting},
    {text: formatMessage(messages.delete), Icon: Trash2, run: onRemove, disabled: isExporting}
  ];
  // The time of creation is in seconds and formatDate takes milliseconds, hence the factor:
  // 1700000000 becomes 1700000000000.
  return (
    <tr>
      <td>
        <span className={styles.project}>
          <Thumbnail id={id} />
          <b title={title}>{title}</b>
        </span>
      </td>
      <td>{formatMessage(type === TYPE_MANUAL ? messages.manual : messages.automatic)}</td>
      <td>{formatDate(created * 1000, {day: 'numeric', month: 'short', hour: 'numeric', minute: 'numeric'})}</td>
      <td>
        {formatLoadSize(size)}
        <small>
          <FormattedMessage
            id="zp.restorePoints.assets"
            defaultMessage="{n, plural, one {# asset} other {# assets}}"
            values={{n: assets.length}}
          />
        </small>
      </td>
      <td className={styles.actions}>
        {buttons.map(({text, Icon, run, disabled}) => (
          <button
            key={text}
            type="button"
            className="icon-button"
            title={text}
            aria-label={text}
            disabled={disabled}
            onClick={run}
          >
            <Icon size={16} />
          </button>
        ))}
      </td>
    </tr>
  );
}

function Thumbnail({id}: {id: number}) {
  // One value for three states: the initial one means that the picture is loading, null that it
  // failed, and anything else is its URL.
  const [url, setUrl] = useState<string | null>('');
  useEffect(() => {
    const loading = restorePointAPI.getThumbnail(id);
    loading.then(setUrl, error => {
      guiLog.error(error);
      setUrl(null);
    });
    // Waits for the load itself, so that a URL that arrives after the row has gone is revoked as
    // well; otherwise its picture would stay in memory as long as the page. The failure was logged
    // above, and the empty handler keeps it from being reported as unhandled.
    return () => void loading.then(URL.revokeObjectURL, () => {});
  }, [id]);
  return (
    <span className={styles.thumbnail}>
      {url ? <img src={url} alt="" draggable={false} /> : url === '' ? <Spinner small /> : <ImageOff size={16} />}
    </span>
  );
}
