/*
 * Compares the project's size with the upload limits, using two sources: the editor's own report,
 * which is there at once, and the figures of the last upload, which may be loading or absent.
 * Parts that need the server's figures are left out or replaced by an estimate until they arrive.
 * StoragePage decides whether a limit is exceeded and passes that to Status, while Meter compares
 * one size with one limit. Nothing is fetched here; the refresh button calls back to the owner of
 * both sources.
 */
import {CircleAlert, CircleCheck, RefreshCw} from 'lucide-react';
import type {ReactNode} from 'react';
import {FormattedMessage as Text} from 'react-intl';
import {classes} from '../../../ui/styles/classes';
import type {Upload} from '../../opening-and-saving/project-services';
import {Fact, Facts} from './facts';
import {LIMITS, type SizeReport} from './size-report';
import {formatSize} from '../../../common/size-text';
import styles from './project-details.module.css';

interface StoragePageProps {
  report: SizeReport;
  /**
   * It is 'loading' while the answer is awaited, and null when there is no upload to show.
   */
  upload: Upload | 'loading' | null;
  /**
   * Has to renew both report and upload, as this page holds no state of its own.
   */
  onRefresh: () => void;
}

/**
 * Gives undefined for anything but a number, which Fact turns into its text for a missing value. A
 * size of 0 is a number and reads 0 B.
 */
const sizeOf = (bytes: unknown): string | undefined => (typeof bytes === 'number' ? formatSize(bytes) : undefined);

/** The project's size against the limits of the accounts service. */
export function StoragePage({report, upload: answer, onRefresh}: StoragePageProps) {
  // From here on loading counts as no upload; only the stored figure below still looks at answer
  // to tell the two apart.
  const upload = answer === 'loading' ? null : answer;
  // Both are undefined without an upload. That hides the meter of the compressed data, and lets
  // the meter of the expanded data use the editor's estimate.
  const {storedJsonBytes, jsonBytes} = upload ?? {};
  // The flags come from the editor's figures, while the compressed size is known only from an
  // upload and counts as 0 until then. A size exactly at its limit is still within it: 20 MB is
  // 20,971,520 bytes, and one byte more exceeds it.
  const isOver =
    report.overAssetLimit ||
    report.overAssetsLimit ||
    report.overExpandedLimit ||
    (storedJsonBytes ?? 0) > LIMITS.storedJson;
  // Shared by the two meters whose sizes come from the server.
  const exact = <Text id="vn.projectMeta.exactSizeFromUpload" defaultMessage="Exact size from the last upload" />;
  // An upload that lacks sizeBytes reads 0 B, whereas missing sizes of its project data or assets
  // are shown as not recorded.
  return (
    <>
      <header className={styles.head}>
        <div>
          <h2>
            <Text id="vn.projectMeta.storage" defaultMessage="Ovelt storage" />
          </h2>
          <Text id="vn.projectMeta.storageDescription" defaultMessage="Current size, server usage and upload limits." />
        </div>
        <button type="button" className="button" onClick={onRefresh}>
          <RefreshCw size={16} />
          <Text id="vn.projectMeta.refresh" defaultMessage="Refresh" />
        </button>
      </header>
      <Status isOver={isOver} />
      <div className={styles.figures}>
        <div>
          <Text id="vn.projectMeta.editorEstimate" defaultMessage="Editor estimate" />
          <b>{formatSize(report.localEstimate)}</b>
        </div>
        <div>
          <Text id="vn.projectMeta.storedOnOvelt" defaultMessage="Stored on Ovelt" />
          <b>
            {answer === 'loading' ? (
              <Text id="vn.projectMeta.loading" defaultMessage="Loading..." />
            ) : upload ? (
              formatSize(upload.sizeBytes ?? 0)
            ) : (
              <Text id="vn.projectMeta.notUploaded" defaultMessage="Not uploaded" />
            )}
          </b>
        </div>
      </div>
      {upload && (
        <>
          <h3 className="section">
            <Text id="vn.projectMeta.serverUsage" defaultMessage="Server usage" />
          </h3>
          <Facts>
            <Fact
              label={<Text id="vn.projectMeta.totalStored" defaultMessage="Total stored" />}
              value={formatSize(upload.sizeBytes ?? 0)}
            />
            <Fact
              label={<Text id="vn.projectMeta.projectData" defaultMessage="Project data" />}
              value={sizeOf(storedJsonBytes)}
            />
            <Fact
              label={<Text id="vn.projectMeta.assets" defaultMessage="Assets" />}
              value={sizeOf(upload.assetBytes)}
            />
          </Facts>
        </>
      )}
      <h3 className="section">
        <Text id="vn.projectMeta.uploadLimits" defaultMessage="Upload limits" />
      </h3>
      {typeof storedJsonBytes === 'number' && (
        <Meter
          label={<Text id="vn.projectMeta.compressedProjectData" defaultMessage="Compressed project data on server" />}
          note={exact}
          size={storedJsonBytes}
          limit={LIMITS.storedJson}
        />
      )}
      <Meter
        label={<Text id="vn.projectMeta.assetsInEditor" defaultMessage="Assets in the editor" />}
        note={<Text id="vn.projectMeta.assetsEditorNote" defaultMessage="Costumes, sounds, fonts and custom assets" />}
        size={report.localAssetSize}
        limit={LIMITS.assets}
      />
      <Meter
        label={<Text id="vn.projectMeta.largestSingleAsset" defaultMessage="Largest single asset" />}
        size={report.largestAsset}
        limit={LIMITS.asset}
      />
      {typeof jsonBytes === 'number' ? (
        <Meter
          label={<Text id="vn.projectMeta.expandedProjectData" defaultMessage="Expanded project data on server" />}
          note={exact}
          size={jsonBytes}
          limit={LIMITS.expandedJson}
        />
      ) : (
        <Meter
          label={
            <Text id="vn.projectMeta.variableDataInEditor" defaultMessage="Variable and list data in the editor" />
          }
          note={<Text id="vn.projectMeta.fastEstimateFromVM" defaultMessage="Fast lower-bound estimate from the VM" />}
          size={report.variableDataSize}
          limit={LIMITS.expandedJson}
        />
      )}
      <p className={styles.closing}>
        <Text
          id="vn.projectMeta.oveltLimits"
          defaultMessage="Ovelt allows 20 MB of compressed project data, 1 GB expanded, 50 MB of assets, and 10 MB per asset."
        />
      </p>
    </>
  );
}

function Status({isOver}: {isOver: boolean}) {
  const Icon = isOver ? CircleAlert : CircleCheck;
  return (
    <div className={classes(styles.status, isOver && styles.bad)}>
      <Icon size={20} aria-hidden />
      <p>
        <b>
          {isOver ? (
            <Text id="vn.projectMeta.maxSizeExceeded" defaultMessage="Project exceeds storage limits" />
          ) : (
            <Text id="vn.projectMeta.sizeOK" defaultMessage="Within storage limits" />
          )}
        </b>
        <Text
          id="vn.projectMeta.vmSizeNote"
          defaultMessage="Sizes in the editor come directly from the VM. Final compression is measured during upload."
        />
      </p>
    </div>
  );
}

/**
 * The bar stops at 100 percent, so a size over the limit does not draw beyond its track: 60 MB of
 * 50 MB would be 120 percent. The over style then marks it, and the text still gives the real
 * size. The limit must not be 0, as the size is divided by it.
 */
function Meter({label, note, size, limit}: {label: ReactNode; note?: ReactNode; size: number; limit: number}) {
  return (
    <div className={classes(styles.meter, size > limit && styles.over)}>
      <div>
        <b>{label}</b>
        {note && <small>{note}</small>}
      </div>
      <span>
        <b>{formatSize(size)}</b> / {formatSize(limit)}
      </span>
      <div className="progress">
        <i style={{width: `${Math.min(100, (size / limit) * 100)}%`}} />
      </div>
    </div>
  );
}
