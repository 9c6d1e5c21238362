/*
 * Shows the window that saves the project to the platform, as one of three pages: the form, the
 * agreement, or the success message. `ShareWindow` settles whether it is a save, an update or a
 * remix; `PublishDialog` holds title, picture, progress and error across the pages. A press runs
 * `publish`, which first asks whether there is an agreement to accept, then `save`, which hands
 * over to `saveToPlatform`. `Agreement` calls `publish` again once its text is accepted. The
 * `attempt` ref holds off a second run and stops one that was cancelled before its save began.
 */
import {Camera, Check, CircleAlert, HardDrive, ImageUp} from 'lucide-react';
import {useEffect, useRef, useState, useSyncExternalStore, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {readAsDataUrl} from '../../../common/data-url';
import {failureText, type ApiError} from '../../../ui/accounts/accounts-client';
import {Spinner} from '../../../ui/controls/spinner';
import {chooseFile} from '../../../ui/desktop/choose-file';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {getCurrentProject, getSaveAction, subscribeCurrentProject} from '../../opening-and-saving/current-project';
import {showFailure} from '../../opening-and-saving/show-failure';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeModal, openProjectMetadataModal} from '../../base/reducers/modals';
import {openCommunityPage} from './links';
import {platformApi} from './platform-api';
import {saveToPlatform, type SaveProgress, type SaveResult} from './platform-save';
import {mustAgree, platformFailure} from './save-smart';
import {getShareRequest, SHARE_WINDOW, shareTitles, type ShareRequest} from './share-request';
import styles from './share-window.module.css';
import {captureStageThumbnail, prepareThumbnail} from './thumbnail';

/**
 * `remix`, `update` and `save` have to be named like the values of `SaveAction`, since the
 * button's label is looked up by them.
 */
const messages = defineMessages({
  saving: {id: 'vn.share.saving', defaultMessage: 'Saving…'},
  thumbnailNotice: {
    id: 'vn.share.thumbnailNotice',
    defaultMessage: "Couldn't attach thumbnail; publishing without it."
  },
  couldNotSave: {id: 'vn.share.couldNotSave', defaultMessage: 'Could not save'},
  couldNotAccept: {id: 'vn.share.couldNotAcceptAgreement', defaultMessage: 'Could not accept agreement.'},
  remix: {id: 'vn.share.remix', defaultMessage: 'Remix'},
  update: {id: 'vn.share.update', defaultMessage: 'Update'},
  save: {id: 'vn.share.save', defaultMessage: 'Save'},
  untitled: {id: 'vn.share.untitled', defaultMessage: 'Untitled'},
  thumbnailAlt: {id: 'vn.share.thumbnailAlt', defaultMessage: 'Project thumbnail'}
});

type Failure = {message: string; code?: string};
/**
 * Keeps the code beside the words: the dialog offers the storage button for `project_too_large`,
 * which it could not tell from the message.
 */
const told = (failure: unknown): Failure => ({message: platformFailure(failure), code: (failure as ApiError).code});

/** Saves the shown project to the platform, under a title and with a picture. */
export default function ShareWindow() {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  const [request] = useState(getShareRequest);
  const [action, setAction] = useState(request.action);
  // Renders again when the current project changes, also when `saveToPlatform` itself finds the
  // project deleted and sets it to null.
  const project = useSyncExternalStore(subscribeCurrentProject, getCurrentProject);
  // What was to be updated may have gone meanwhile, or its owner. The window stays what it has become: it makes a project.
  const possible = getSaveAction(project, true) ?? 'update';
  // Setting state while rendering makes React render again at once, before the old form is seen.
  // It cannot loop, as `action` is no longer 'update' afterwards. Once a 'save' has made a
  // project, `possible` may turn to 'update', but the first condition keeps the window from
  // following.
  if (action === 'update' && possible !== 'update') setAction(possible);
  const close = (): unknown => dispatch(closeModal(SHARE_WINDOW));
  return (
    <WindowedModal
      id={SHARE_WINDOW}
      contentLabel={formatMessage(shareTitles[action])}
      width={460}
      height={380}
      minWidth={360}
      minHeight={300}
      centered
      onRequestClose={close}
    >
      <PublishDialog
        {...request}
        action={action}
        onClose={close}
        onReviewStorage={() => {
          close();
          dispatch(openProjectMetadataModal('optimiser'));
        }}
      />
    </WindowedModal>
  );
}

interface DialogProps extends ShareRequest {
  onClose(): void;
  onReviewStorage(): void;
}

function PublishDialog({initialTitle, initialError, action, onPublished, onClose, onReviewStorage}: DialogProps) {
  const {formatMessage} = useIntl();
  const vm = useVm();
  const dispatch = useAppDispatch();
  const [title, setTitle] = useState(initialTitle);
  const [thumbnail, setThumbnail] = useState<string | null>(null);
  // Null as long as nothing is being saved; `isSaving` is read from that. `loaded` and `total`
  // come only with the upload and drive the bar: 3 of 4 MB fill 75% of it.
  const [status, setStatus] = useState<Pick<SaveProgress, 'message' | 'loaded' | 'total'> | null>(null);
  const [error, setError] = useState<Failure | null>(() => (initialError ? told(initialError) : null));
  const [hasNotice, setHasNotice] = useState(false);
  const [done, setDone] = useState<SaveResult | null>(null);
  const [agreement, setAgreement] = useState<{version: number; text: string} | null>(null);
  const [isAsking, setIsAsking] = useState(false);
  /** From a press until the window waits for the user again; "Cancel" ends it as long as nothing is being saved. */
  const attempt = useRef<object | null>(null);
  const isUpdate = action === 'update';
  const label = formatMessage(messages[action]);
  // An empty title counts as "Untitled", both in the field and in what is saved. Spaces alone are
  // not empty, but the button stays off for them.
  const shownTitle = title || formatMessage(messages.untitled);

  // For `save`, which may outlive the window and then needs another place for its error. The
  // effect sets it again because React's strict mode runs the cleanup once and then the effect
  // anew.
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      // A `publish` that still waits for `mustAgree` sees this and starts no save for a closed
      // window.
      attempt.current = null;
    };
  }, []);

  /** Enter saves at once. */
  const first = useRef<HTMLInputElement & HTMLButtonElement>(null);
  useEffect(() => {
    // It may also become another window while it shows the agreement, or that all is done.
    first.current?.focus();
    if (!isUpdate) first.current?.select();
  }, [isUpdate]);
  // With "Maze" deleted, `title` is '' and the field shows "Untitled", selected; typing P then
  // gives "P" and not "UntitledP".
  useEffect(() => {
    // An emptied field says "Untitled" again, and what is typed next takes its place.
    if (!isUpdate && !title) first.current?.select();
  }, [isUpdate, title]);
  useEffect(() => {
    // The capture takes time, so a picture that the user has chosen in the meantime is kept; only
    // an empty place is filled.
    if (!isUpdate) void captureStageThumbnail(vm).then(url => setThumbnail(chosen => chosen ?? url));
  }, [isUpdate, vm]);

  // Turns a failed save into `error` and does not reject, so that `publish` gets to end its
  // attempt.
  const save = async (): Promise<void> => {
    setStatus({message: formatMessage(messages.saving)});
    setError(null);
    setHasNotice(false);
    try {
      // Null for an update, which leaves the picture alone. In a save or remix null does not mean
      // none: `saveToPlatform` then takes one of the stage itself.
      const picture = isUpdate || !thumbnail ? null : await prepareThumbnail(thumbnail);
      setHasNotice(!isUpdate && thumbnail !== null && !picture);
      // `share` is not passed, so a new project stays private, and `done.shared` is true only for
      // one that was shared before.
      const result = await saveToPlatform({
        vm,
        title: isUpdate ? null : shownTitle,
        thumbnailBlob: picture,
        updateOnly: isUpdate,
        onProgress: setStatus
      });
      setDone(result);
      // Lets whoever opened the window mark the project as changed or unchanged, by the result's
      // `isCurrent`.
      onPublished?.(result);
    } catch (failure) {
      const {message, code} = told(failure);
      setError({message: message || formatMessage(messages.couldNotSave), code});
      // The save goes on after the window has closed.
      if (!isShown.current) showFailure(dispatch, 'savingError', message);
    }
    // After success and failure alike, for the form stays locked while a status is set.
    setStatus(null);
  };
  const publish = async (): Promise<void> => {
    // A second press does nothing.
    if (attempt.current) return;
    // An object made for this press and compared by identity. Press, cancel, press again: the
    // first run wakes to find null or another object and stops, so that its late answer neither
    // starts a save nor shows an agreement.
    const own = {};
    attempt.current = own;
    setIsAsking(true);
    const asked = await mustAgree();
    if (attempt.current !== own) return;
    setIsAsking(false);
    setAgreement(asked);
    if (!asked) await save();
    // Also reached when an agreement is to be shown. Without it, the `publish` that `Agreement`
    // calls would take itself for a second press and do nothing.
    attempt.current = null;
  };
  // Leaves the agreement but not the window: title and picture are kept in this component and
  // stand in the form again. An acceptance already sent is not taken back.
  const refuse = (): void => {
    attempt.current = null;
    setIsAsking(false);
    setAgreement(null);
  };

  if (agreement) return <Agreement {...agreement} action={label} onCancel={refuse} onAccepted={publish} />;
  if (done) {
    return (
      <Page
        secondary={
          <button type="button" className="button" onClick={onClose}>
            <FormattedMessage id="vn.share.close" defaultMessage="Close" />
          </button>
        }
        primary={
          <button
            type="button"
            className="button button-primary"
            onClick={() => {
              openCommunityPage(done.url);
              onClose();
            }}
          >
            <FormattedMessage id="vn.share.openProjectPage" defaultMessage="Open project page" />
          </button>
        }
      >
        <div className={styles.done} role="status">
          <Check size={24} />
          <p>
            {done.shared ? (
              <FormattedMessage id="vn.share.savedAndShared" defaultMessage="Your project is saved and shared." />
            ) : (
              <FormattedMessage
                id="vn.share.savedPrivate"
                defaultMessage="Your project is saved to Ovelt. It stays private until you share it from its project page."
              />
            )}
          </p>
        </div>
      </Page>
    );
  }
  const isSaving = status !== null;
  // "Cancel" is off only for `isSaving`: while the agreement is being asked for, closing the
  // window still stops the attempt.
  const isBusy = isSaving || isAsking;
  return (
    <form
      className={styles.form}
      onSubmit={event => {
        // Otherwise the browser would submit the form itself and load a page. Enter in the title
        // field arrives here as well as the button.
        event.preventDefault();
        void publish();
      }}
    >
      <Page
        secondary={
          <button type="button" className="button" disabled={isSaving} onClick={onClose}>
            <FormattedMessage id="vn.share.cancel" defaultMessage="Cancel" />
          </button>
        }
        primary={
          <button
            type="submit"
            className="button button-primary"
            ref={isUpdate ? first : undefined}
            disabled={isBusy || !shownTitle.trim()}
          >
            {isBusy && <Spinner small />}
            {status?.message ?? (isAsking ? formatMessage(messages.saving) : label)}
          </button>
        }
        problem={
          error && (
            <div className={styles.problem} role="alert">
              <CircleAlert size={18} />
              <span>{error.message}</span>
              {error.code === 'project_too_large' && (
                <button type="button" className="button" onClick={onReviewStorage}>
                  <HardDrive size={16} />
                  <FormattedMessage id="vn.share.checkStorage" defaultMessage="Check project storage" />
                </button>
              )}
            </div>
          )
        }
      >
        {isUpdate ? (
          <p className={styles.said}>
            <FormattedMessage
              id="vn.share.updateDescription"
              defaultMessage="Upload the current version of this project to Ovelt. The title and thumbnail stay as they are; edit those on the project page."
            />
          </p>
        ) : (
          <>
            <label className={styles.label} htmlFor="vn-share-title">
              <FormattedMessage id="vn.share.title" defaultMessage="Title" />
            </label>
            <input
              id="vn-share-title"
              className="field"
              value={shownTitle}
              maxLength={100}
              disabled={isBusy}
              ref={first}
              onChange={event => setTitle(event.target.value)}
            />
            <span className={styles.label}>
              <FormattedMessage id="vn.share.thumbnail" defaultMessage="Thumbnail" />
            </span>
            <div className={styles.pictures}>
              {thumbnail ? (
                <img src={thumbnail} alt={formatMessage(messages.thumbnailAlt)} draggable={false} />
              ) : (
                <span>
                  <FormattedMessage id="vn.share.noPreview" defaultMessage="No preview" />
                </span>
              )}
              <div>
                <button
                  type="button"
                  className="button"
                  disabled={isBusy}
                  onClick={async () => {
                    const url = await captureStageThumbnail(vm);
                    if (url) setThumbnail(url);
                  }}
                >
                  <Camera size={16} />
                  <FormattedMessage id="vn.share.useCurrentCanvas" defaultMessage="Use current canvas" />
                </button>
                <button
                  type="button"
                  className="button"
                  disabled={isBusy}
                  onClick={async () => {
                    const file = await chooseFile('image/*');
                    // Read into a data URL so that the preview and `prepareThumbnail` can both
                    // work from one string. Without a file the earlier picture stays.
                    if (file) setThumbnail(await readAsDataUrl(file));
                  }}
                >
                  <ImageUp size={16} />
                  <FormattedMessage id="vn.share.uploadImage" defaultMessage="Upload an image" />
                </button>
              </div>
            </div>
          </>
        )}
        {hasNotice && <p className="hint">{formatMessage(messages.thumbnailNotice)}</p>}
        {status?.total && (
          <div className={`progress ${styles.progress}`}>
            <span style={{width: `${(100 * status.loaded!) / status.total}%`}} />
          </div>
        )}
      </Page>
    </form>
  );
}

interface PageProps {
  children: ReactNode;
  secondary: ReactNode;
  primary: ReactNode;
  /** Stays in view, however much there is above. */
  problem?: ReactNode;
}

/**
 * Shared by the form, the agreement and the success message, so that the buttons stand in the same
 * place in each.
 */
const Page = ({children, secondary, primary, problem}: PageProps) => (
  <>
    <div className={styles.body}>{children}</div>
    {problem}
    <footer className={styles.foot}>
      {secondary}
      {primary}
    </footer>
  </>
);

interface AgreementProps {
  version: number;
  text: string;
  /** What is done once the user has agreed. */
  action: string;
  onCancel(): void;
  onAccepted(): unknown;
}

function Agreement({version, text, action, onCancel, onAccepted}: AgreementProps) {
  const {formatMessage} = useIntl();
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  // Also tells whether the agreement is still shown: React sets the ref to null when it goes.
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => frame.current!.focus(), []);
  const accept = async (): Promise<void> => {
    setIsBusy(true);
    setError('');
    try {
      // If this fails, nothing is uploaded: the error appears and the button can be pressed again.
      await platformApi.acceptAgreement();
      // Cancelled meanwhile.
      if (!frame.current) return;
      // There may be a newer one by now, to be accepted in its turn.
      await onAccepted();
    } catch (failure) {
      setError(failureText(failure, formatMessage(messages.couldNotAccept)));
    }
    // Matters when `publish` has found a newer version: this component then stays, with the new
    // text, and its button must work again. If a save was started, the form has already taken its
    // place and the call has no effect.
    setIsBusy(false);
  };
  return (
    <Page
      secondary={
        <button type="button" className="button" onClick={onCancel}>
          <FormattedMessage id="vn.share.cancel" defaultMessage="Cancel" />
        </button>
      }
      primary={
        <button type="button" className="button button-primary" disabled={isBusy} onClick={accept}>
          {isBusy ? (
            <FormattedMessage id="vn.share.accepting" defaultMessage="Accepting…" />
          ) : (
            <FormattedMessage
              id="vn.share.acceptAgreement"
              defaultMessage="Accept v{version} & {action}"
              values={{version, action: action.toLowerCase()}}
            />
          )}
        </button>
      }
    >
      <h2>
        <FormattedMessage
          id="vn.share.uploadAgreement"
          defaultMessage="Upload agreement v{version}"
          values={{version}}
        />
      </h2>
      <div
        className={styles.agreement}
        ref={frame}
        // So that keys can scroll it.
        tabIndex={0}
      >
        {text}
      </div>
      {error && (
        <p className="field-message" role="alert">
          {error}
        </p>
      )}
    </Page>
  );
}
