/*
 * Shows the platform's agreement and lets the user accept it. What the service answers decides
 * between a loading line, a note that none is set, the accepted version and a prompt with a
 * button. Acceptance is kept in local state on top of the fetched record, since the constant 0
 * given to useAnswer never asks for a new one.
 */
import {Check} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {failureText} from '../../../../ui/accounts/accounts-client';
import {dateOf} from '../figures';
import {platformApi} from '../platform-api';
import {useAnswer} from '../use-answer';
import styles from './my-stuff.module.css';

const messages = defineMessages({
  couldNotAccept: {id: 'vn.community.myStuff.couldNotAccept', defaultMessage: 'Could not accept agreement.'}
});

interface Agreement {
  text?: string;
  version?: number;
  accepted?: boolean;
  updatedAt?: number | string;
}

/**
 * An answer without an agreement becomes an empty record, so that it isn't mistaken for one still
 * loading.
 */
const askAgreement = async (): Promise<Agreement> => (await platformApi.agreement()).agreement ?? {};

export function AgreementSection() {
  const {formatMessage} = useIntl();
  const {answer: agreement} = useAnswer(askAgreement, 0);
  // Stands in for `accepted` in the fetched record, which still has its old value after the user
  // accepts.
  const [hasAccepted, setHasAccepted] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  const accept = async (): Promise<void> => {
    setIsBusy(true);
    setError('');
    try {
      await platformApi.acceptAgreement();
      setHasAccepted(true);
    } catch (failure) {
      setError(failureText(failure, formatMessage(messages.couldNotAccept)));
    }
    // Reached after success and failure alike, so the button can be pressed again when accepting
    // failed.
    setIsBusy(false);
  };
  if (!agreement) {
    return (
      <p className="hint">
        <FormattedMessage id="vn.community.myStuff.loadingAgreement" defaultMessage="Loading agreement…" />
      </p>
    );
  }
  const {text = '', version = 0, accepted, updatedAt} = agreement;
  // Either a text or a version other than 0 is enough for the agreement to be shown.
  if (!text && version === 0) {
    return (
      <p className="hint">
        <FormattedMessage id="vn.community.myStuff.noAgreement" defaultMessage="No agreement has been set yet." />
      </p>
    );
  }
  // A missing or unreadable updatedAt ends as 0 in dateOf, which answers null, so the date reads
  // "?". A number in seconds passes through Date unchanged and is still recognised there.
  return (
    <>
      <div className={styles.agreement} tabIndex={0}>
        {text}
      </div>
      {accepted || hasAccepted ? (
        <p className={styles.fine}>
          <Check size={16} />
          <FormattedMessage
            id="vn.community.myStuff.acceptedVersion"
            defaultMessage="You have accepted version {version} (updated {date})."
            values={{version, date: dateOf(new Date(updatedAt ?? 0).getTime()) ?? '?'}}
          />
        </p>
      ) : (
        <>
          <p>
            <FormattedMessage
              id="vn.community.myStuff.acceptPrompt"
              defaultMessage="To continue using the platform, please accept this agreement."
            />
          </p>
          {error && (
            <p className="field-message" role="alert">
              {error}
            </p>
          )}
          <button type="button" className="button button-primary" disabled={isBusy} onClick={accept}>
            {isBusy ? (
              <FormattedMessage id="vn.community.myStuff.accepting" defaultMessage="Accepting…" />
            ) : (
              <FormattedMessage
                id="vn.community.myStuff.acceptV"
                defaultMessage="Accept v{version}"
                values={{version}}
              />
            )}
          </button>
        </>
      )}
    </>
  );
}
