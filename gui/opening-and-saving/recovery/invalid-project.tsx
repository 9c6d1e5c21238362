/*
 * Shows the error that kept a project from opening, as text that can be selected and copied, with
 * advice that depends on words in that error. The error comes from the store; describeError turns
 * it into the report and explainError picks at most one of two hints. An error that it does not
 * recognise gets just the report and the general advice about restore points. The window's own
 * close request and the button both dispatch the closing, and the button then opens the list of
 * restore points.
 */
import {History} from 'lucide-react';
import type {ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeInvalidProjectModal, openRestorePointModal} from '../../base/reducers/modals';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {describeError, explainError} from './load-problems';
import styles from '../project-windows.module.css';

/** Says why a project did not open, and what may help. */
export default function InvalidProjectWindow() {
  // Both helpers take a value of any type. With null here, the report begins with the text "null"
  // and neither hint is shown.
  const error = useAppSelector(state => state.scratchGui.zp.projectError);
  const dispatch = useAppDispatch();
  const intl = useIntl();
  // Found by case-sensitive words: "Error: Corrupted zip" gives 'damaged file', a text with
  // "validationError" gives 'invalid project', and if both occur the damaged file wins. For null
  // both hints are left out.
  const reason = explainError(error);
  // Used twice: as the visible line and as the accessible name of the text area, which has no
  // label element of its own.
  const heading = intl.formatMessage({id: 'zp.invalidProject.error', defaultMessage: 'Could not load project:'});
  const close = (): unknown => dispatch(closeInvalidProjectModal());
  return (
    <WindowedModal
      id="invalidProjectModal"
      contentLabel={intl.formatMessage({id: 'zp.invalidProject.title', defaultMessage: 'Error'})}
      width={560}
      height={440}
      centered
      onRequestClose={close}
    >
      <div className={styles.page}>
        <p>{heading}</p>
        <textarea
          className={`field ${styles.report}`}
          aria-label={heading}
          value={describeError(error)}
          readOnly
          autoComplete="off"
          spellCheck={false}
        />
        {reason === 'damaged file' && (
          <p>
            <FormattedMessage
              id="zp.invalidProject.zipCorruption"
              defaultMessage={
                'This error often means that the file was corrupted, possibly due to a faulty storage ' +
                'device, power outage, or unplugging a USB drive without ejecting.'
              }
            />
            {addresses.repairTool && (
              <FormattedMessage
                id="zp.invalidProject.repair"
                defaultMessage=" Try {usingQuillmend} as it can fix this type of error."
                values={{
                  usingQuillmend: (
                    <HelpLink url={`${addresses.repairTool}?platform=zepharion`}>
                      <FormattedMessage
                        id="zp.invalidProject.quillmend"
                        defaultMessage="using Quillmend to recover your project"
                      />
                    </HelpLink>
                  )
                }}
              />
            )}
          </p>
        )}
        {reason === 'invalid project' && (
          <p>
            <FormattedMessage
              id="zp.invalidProject.validationError"
              defaultMessage={
                'This error often means that a small part of the project has been corrupted, but that ' +
                'it is otherwise valid.'
              }
            />
            {addresses.repairToolIssues && (
              <FormattedMessage
                id="zp.invalidProject.report"
                defaultMessage=" This can be easy to fix, so please {reportIt}."
                values={{
                  reportIt: (
                    <HelpLink url={addresses.repairToolIssues}>
                      <FormattedMessage id="zp.invalidProject.reportIt" defaultMessage="report it" />
                    </HelpLink>
                  )
                }}
              />
            )}
          </p>
        )}
        <p>
          <FormattedMessage
            id="zp.invalidProject.options"
            defaultMessage={
              'You may be able to recover an older version of the project from automatic restore ' +
              'points or other backups.'
            }
          />
        </p>
        <div className={styles.buttons}>
          <button
            type="button"
            className="button button-primary"
            onClick={() => {
              // The error window goes first, so that it does not stay open beside the list that is
              // asked for next.
              close();
              dispatch(openRestorePointModal());
            }}
          >
            <History size={16} />
            <FormattedMessage id="zp.invalidProject.restorePoints" defaultMessage="View Restore Points" />
          </button>
        </div>
      </div>
    </WindowedModal>
  );
}

/**
 * Opens in a new tab, so that the editor's page stays as it is. Callers check the address first: a
 * build without one leaves out the whole sentence around the link.
 */
const HelpLink = ({url, children}: {url: string; children: ReactNode}) => (
  <a href={url} target="_blank" rel="noreferrer">
    {children}
  </a>
);
