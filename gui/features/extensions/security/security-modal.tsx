import {useEffect, useRef, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {Checkbox} from '../../../../ui/controls/checkbox';
import {APP_NAME} from '../../../../ui/desktop/brand';
import {useChange} from '../../../../ui/hooks/use-change';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {Warning} from '../warning';
import type {SecurityPrompt, SecurityRequest} from './prompt-queue';
import {describeRequest, isData, requestIcons} from './requests';
import {decodeDataUrl, splitAddress, splitFileName} from './shown-values';
import {useHeldPage} from './use-held-page';
import styles from './security-modal.module.css';

interface Props extends Omit<SecurityPrompt, 'number'> {
  /** The user trusts the project in everything. */
  onLoadAll: () => void;
}

export default function SecurityModal({request, showLoadAll, answer, denyAll, onLoadAll}: Props) {
  const {formatMessage} = useIntl();
  const [unsandboxed, setUnsandboxed] = useState(request.type === 'LoadExtension' && request.unsandboxed);
  const body = useRef<HTMLDivElement>(null);
  const deny = (): void => {
    if (isReady) answer(false);
  };
  const isReady = useHeldPage(body, deny);
  // No button: a key may still be down for the project's sake.
  useEffect(() => body.current!.focus(), []);
  // The warning that comes with the choice stands at the end.
  useChange(unsandboxed, () => body.current!.scrollTo({top: body.current!.scrollHeight}));
  const isExtension = request.type === 'LoadExtension';
  const {title, warning, notes = []} = describeRequest(request);
  const Icon = requestIcons[request.type];
  return (
    <WindowedModal
      id="securitymanagermodal"
      contentLabel={formatMessage({id: 'zp.securityManager.title', defaultMessage: 'Extension Security'})}
      className={styles.window}
      centered
      onRequestClose={() => {
        deny();
        return false;
      }}
    >
      <div className={styles.body} ref={body} tabIndex={-1} role="alert">
        {showLoadAll && (
          <p className={styles.bypass}>
            <FormattedMessage {...bypassWarning} />
          </p>
        )}
        <Icon className={styles.icon} aria-hidden />
        <p className={styles.title}>
          <FormattedMessage {...title} values={valuesOf(request)} />
        </p>
        <Target request={request} />
        {isExtension && request.onChangeUnsandboxed && (
          <label className={styles.choice}>
            <Checkbox
              checked={unsandboxed}
              onChange={({target: {checked}}) => {
                setUnsandboxed(checked);
                request.onChangeUnsandboxed!(checked);
              }}
            />
            <FormattedMessage
              id="zp.loadExtension.unsandboxed"
              defaultMessage="Give it full access (advanced, not recommended)"
            />
          </label>
        )}
        {warning && <Warning messages={[warning]} />}
        {isExtension &&
          !request.codeOfBlocks &&
          (unsandboxed ? (
            <Warning messages={[fullAccessWarning]} />
          ) : (
            <p>
              <FormattedMessage {...sandboxNote} />
            </p>
          ))}
        {notes.map(note => (
          <p key={note.id}>
            <FormattedMessage {...note} values={{APP_NAME}} />
          </p>
        ))}
      </div>
      <footer className={styles.buttons}>
        <button type="button" className="button button-primary" disabled={!isReady} onClick={() => answer(false)}>
          {isExtension ? (
            <FormattedMessage id="vn.securityManager.dontRun" defaultMessage="Don't run" />
          ) : (
            <FormattedMessage id="zp.securityManager.deny" defaultMessage="Deny" />
          )}
        </button>
        {denyAll && (
          <button type="button" className="button" disabled={!isReady} onClick={denyAll}>
            <FormattedMessage id="zp.securityManager.denyAll" defaultMessage="Deny everything else" />
          </button>
        )}
        {showLoadAll && (
          <button type="button" className="button" disabled={!isReady} onClick={onLoadAll}>
            <FormattedMessage id="vn.securityManager.ownerBypass" defaultMessage="Trust project, bypass all" />
          </button>
        )}
        <button type="button" className="button" disabled={!isReady} onClick={() => answer(true)}>
          {!isExtension ? (
            <FormattedMessage id="zp.securityManager.allow" defaultMessage="Allow" />
          ) : unsandboxed ? (
            <FormattedMessage id="vn.securityManager.runFullAccess" defaultMessage="Run with full access" />
          ) : (
            <FormattedMessage id="vn.securityManager.runSandboxed" defaultMessage="Run extension" />
          )}
        </button>
      </footer>
    </WindowedModal>
  );
}

const bypassWarning: MessageDescriptor = {
  id: 'vn.securityManager.ownerBypassWarning',
  defaultMessage:
    'Trust this project with full access and bypass every permission popup? Only continue if you made ' +
    'it or checked its contents.'
};
const fullAccessWarning: MessageDescriptor = {
  id: 'zp.loadExtension.unsandboxedWarning',
  defaultMessage:
    'With full access, this code can do anything you can: steal your login, take over your account, or ' +
    'change your projects and settings. Only turn this on for a project you completely trust.'
};
const sandboxNote: MessageDescriptor = {
  id: 'zp.loadExtension.sandboxed',
  defaultMessage:
    "It runs in a safe sandbox and can't touch your account, but it can still use the internet (which " +
    'reveals things like your IP address). Only run it if you trust the person who made this project.'
};

function valuesOf(request: SecurityRequest) {
  if (request.type === 'LoadExtension') return {name: request.codeOfBlocks};
  return {name: request.type === 'Download' && <FileName name={request.name} />};
}

function FileName({name}: {name: string}) {
  const {base, ending} = splitFileName(name);
  return (
    <bdi className={styles.file}>
      {base}
      {ending !== null && (
        <>
          .<b>{ending}</b>
        </>
      )}
    </bdi>
  );
}

/** The address that the request is about, or the text that is in it. */
function Target({request}: {request: SecurityRequest}) {
  const label = useIntl().formatMessage({id: 'zp.securityManager.code', defaultMessage: 'Source text'});
  if (!('url' in request) || request.type === 'Download') return null;
  const {type, url} = request;
  if (type === 'LoadExtension' && request.codeOfBlocks) return null;
  if (isData(url) && (type === 'LoadExtension' || type === 'Embed')) {
    return (
      <textarea
        className={`field ${styles.code}`}
        aria-label={label}
        value={decodeDataUrl(url)}
        readOnly
        spellCheck={false}
        autoComplete="off"
      />
    );
  }
  const {host, address} = splitAddress(url);
  return (
    <p className={styles.address}>
      {host && <b>{host}</b>}
      <span>{address}</span>
    </p>
  );
}
