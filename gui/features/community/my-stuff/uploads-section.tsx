/*
 * Shows how much of the upload quota is used and lets the user buy a reset in two steps. The first
 * request brings a key and a price, which open a question; the second sends that key back and so
 * spends the credits. Both requests run through one helper that sets the shared busy flag and
 * error text. Where the error appears depends on whether the question is open. The quota itself
 * belongs to the caller, which is asked to refresh it after a successful reset.
 */
import {Check, RotateCcw, TriangleAlert} from 'lucide-react';
import {useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {failureText} from '../../../../ui/accounts/accounts-client';
import {classes} from '../../../../ui/styles/classes';
import {addresses} from '../../../../ui/desktop/brand';
import {ActivityChart} from '../activity-chart';
import {CommunityLink} from '../community-link';
import {dateOf, formatBytes, lastDaysRows} from '../figures';
import {platformApi} from '../platform-api';
import styles from './my-stuff.module.css';
import {PercentFull, QuotaBar} from './overview-section';
import {Question} from './question';
import {NEARLY_FULL, percentOf, type Quota} from './records';

/**
 * The keys are what `attempt` accepts as its fallback, so a new step needs an entry here.
 */
const messages = defineMessages({
  couldNotStartReset: {id: 'vn.community.myStuff.couldNotStartReset', defaultMessage: 'Could not start reset'},
  resetFailed: {id: 'vn.community.myStuff.resetFailed', defaultMessage: 'Reset failed'}
});

const Credits = ({amount}: {amount: number}) => (
  <FormattedMessage id="vn.community.myStuff.credits" defaultMessage="{amount} credits" values={{amount}} />
);

/** How much of the week's quota is used, and how to buy a new one. */
export function UploadsSection({quota, onRefresh}: {quota: Quota | null; onRefresh(): void}) {
  // All hooks stand before the early return for a missing quota, because React needs the same
  // hooks in the same order at every render.
  const {formatMessage} = useIntl();
  // The price shown until the service has named one; an answer without an amount leaves it as it
  // is.
  const [cost, setCost] = useState(20);
  // While this is set the question is open, and its key is what the confirmation must send back.
  const [offer, setOffer] = useState<{key: string; payTo: string} | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  // One text for both steps: with an offer it stands in the question, without one it takes the
  // place of the reset button until dismissed.
  const [error, setError] = useState('');
  // Nothing sets this back, so the success message replaces the button for as long as the section
  // stays mounted.
  const [isDone, setIsDone] = useState(false);
  if (!quota) {
    return (
      <p className="hint">
        <FormattedMessage id="vn.community.myStuff.loadingUploadInfo" defaultMessage="Loading upload info…" />
      </p>
    );
  }
  // Runs one step with the buttons disabled. The promise it returns does not reject when `work`
  // does, so click handlers can ignore it.
  const attempt = async (work: () => Promise<void>, fallback: keyof typeof messages): Promise<void> => {
    setIsBusy(true);
    // Removes the message of an earlier try, which would otherwise stand beside the new one's
    // progress.
    setError('');
    // The failure is turned into text here, before the next line, so the busy flag is also cleared
    // after a failed request. The fallback is passed along for `failureText` to use.
    await work().catch(failure => setError(failureText(failure, formatMessage(messages[fallback]))));
    setIsBusy(false);
  };
  // Spends nothing yet as far as the user is told: it fetches the terms, and setting the offer
  // opens the question that shows them.
  const start = (): Promise<void> =>
    attempt(async () => {
      // The defaults apply only to fields that are undefined. Without a recipient the question
      // uses its shorter text, which names the amount alone.
      const {key, payTo = '', amount = cost} = await platformApi.quotaReset();
      setCost(amount);
      setOffer({key, payTo});
    }, 'couldNotStartReset');
  // The steps after the request run only if it succeeds. If it fails, the offer stays, so the
  // question remains open with the error and a second try sends the same key.
  const spend = (): Promise<void> =>
    attempt(async () => {
      // The offer is set here, because `spend` is only handed to the question, which is rendered
      // only with an offer.
      await platformApi.quotaResetConfirm(offer!.key);
      setOffer(null);
      setIsDone(true);
      // The figures above come from the `quota` prop, so they change only once the caller passes a
      // new one.
      onRefresh();
    }, 'resetFailed');
  // With 45 of 50 bytes used this is 90, which is nearly full; exactly 80 counts as well. A limit
  // of 0 gives 0 instead of a division by zero.
  const percent = percentOf(quota);
  const isNearlyFull = percent >= NEARLY_FULL;
  return (
    <>
      <dl className={styles.four}>
        <div>
          <dt>
            <FormattedMessage id="vn.community.myStuff.used" defaultMessage="Used" />
          </dt>
          <dd>{formatBytes(quota.used)}</dd>
        </div>
        <div>
          <dt>
            <FormattedMessage id="vn.community.myStuff.limit" defaultMessage="Limit" />
          </dt>
          <dd>{formatBytes(quota.limit)}</dd>
        </div>
        <div>
          <dt>
            <FormattedMessage id="vn.community.myStuff.oldestUpload" defaultMessage="Oldest upload" />
          </dt>
          <dd>{dateOf(quota.oldestEventMs) ?? '----/--/--'}</dd>
        </div>
        <div>
          <dt>
            <FormattedMessage id="vn.community.myStuff.uploadsThisWeek" defaultMessage="Uploads this week" />
          </dt>
          <dd>{quota.eventCount ?? 0}</dd>
        </div>
      </dl>
      <div className={classes(styles.bar, isNearlyFull && styles.warn)}>
        <PercentFull percent={percent} />
        {isNearlyFull && (
          <span className={styles.fullness}>
            <TriangleAlert size={14} />
            <FormattedMessage id="vn.community.myStuff.nearlyFull" defaultMessage="Nearly full" />
          </span>
        )}
        <QuotaBar percent={percent} />
      </div>
      <ActivityChart
        title={<FormattedMessage id="vn.community.myStuff.dailyVolume" defaultMessage="Daily upload volume" />}
        rows={lastDaysRows(Object.fromEntries((quota.daily ?? []).map(({day, bytes}) => [day, bytes])))}
        format={formatBytes}
        emptyText={
          <FormattedMessage id="vn.community.myStuff.noUploads" defaultMessage="No uploads in the current window." />
        }
      />
      <h3 className="section">
        <FormattedMessage id="vn.community.myStuff.resetQuota" defaultMessage="Reset upload quota" />
      </h3>
      <p>
        <FormattedMessage
          id="vn.community.myStuff.resetDesc"
          defaultMessage="Reset your weekly upload usage back to zero. This costs {credits}."
          values={{
            credits: (
              <b key="credits">
                <Credits amount={cost} />
              </b>
            )
          }}
        />
      </p>
      {isDone ? (
        <p className={styles.fine} role="status">
          <Check size={16} />
          <FormattedMessage
            id="vn.community.myStuff.resetDoneMsg"
            defaultMessage="Quota reset successfully! Your upload usage is now 0."
          />
        </p>
      ) : error && !offer ? (
        <p className={styles.bad} role="alert">
          <TriangleAlert size={16} />
          {error}
          <button type="button" className="button" onClick={() => setError('')}>
            <FormattedMessage id="vn.community.myStuff.dismiss" defaultMessage="Dismiss" />
          </button>
        </p>
      ) : (
        <button type="button" className="button" disabled={isBusy} onClick={start}>
          <RotateCcw size={16} />
          {isBusy ? (
            <FormattedMessage id="vn.community.myStuff.starting" defaultMessage="Starting…" />
          ) : (
            <FormattedMessage id="vn.community.myStuff.resetQuotaBtn" defaultMessage="Reset quota" />
          )}
        </button>
      )}
      {addresses.creditsPage && (
        <CommunityLink to={addresses.creditsPage} className={styles.credits}>
          <FormattedMessage id="vn.community.myStuff.buyCredits" defaultMessage="Buy credits" />
        </CommunityLink>
      )}
      {offer && (
        <Question
          title={<FormattedMessage id="vn.community.myStuff.confirmResetTitle" defaultMessage="Reset upload quota?" />}
          isBusy={isBusy}
          error={error}
          action={
            isBusy ? (
              <FormattedMessage id="vn.community.myStuff.resetting" defaultMessage="Resetting…" />
            ) : (
              <FormattedMessage
                id="vn.community.myStuff.spendCredits"
                defaultMessage="Spend {amount} credits"
                values={{amount: cost}}
              />
            )
          }
          onAction={spend}
          onCancel={() => {
            setOffer(null);
            // Without this, the error of a failed confirmation would move to the section and hide
            // the reset button there.
            setError('');
          }}
        >
          <p>
            {offer.payTo ? (
              <FormattedMessage
                id="vn.community.myStuff.confirmResetTo"
                defaultMessage="This will cost {amount} credits sent to {payTo}. Your upload usage will be reset to zero. Continue?"
                values={{amount: cost, payTo: offer.payTo}}
              />
            ) : (
              <FormattedMessage
                id="vn.community.myStuff.confirmReset"
                defaultMessage="This will cost {amount} credits. Your upload usage will be reset to zero. Continue?"
                values={{amount: cost}}
              />
            )}
          </p>
        </Question>
      )}
    </>
  );
}
