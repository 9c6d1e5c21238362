/*
 * Shows whatever error `errorStore` holds in a dialog, and is closed while the store holds null.
 * The class of the error decides the text, whether a button with a remedy stands beside the
 * closing one, and whether a link for reporting a bug is offered. Each way of closing sets the
 * store back to null.
 */
import {useEffect, type ReactNode} from 'react';
import {addresses, severalAddresses} from '../../ui/desktop/brand';
import {useSetting} from '../../ui/preferences/setting';
import {CannotAccessProjectError, OutdatedPackagerError, UnknownNetworkError, UserError} from '../errors';
import {useTranslation, type Translate} from '../locales/translate';
import {FEEDBACK_PRIMARY} from './brand';
import {Button, buttonRow} from './button';
import {Dialog} from './dialog';
import styles from './error-modal.module.css';
import {MessageWithLinks, TextLink} from './links';
import {errorStore} from './task';
import {UnsharedProjectsLink} from './unshared-projects-link';

const close = (): void => errorStore.set(null);

/** Tells the user what went wrong with what the page was doing. */
export function ErrorModal() {
  const translate = useTranslation();
  const error = useSetting(errorStore);
  // An outdated page can be loaded anew, and a UserError may bring its own remedy. Otherwise this
  // is false or undefined, no second button shows, and the closing button is the primary one.
  const remedy =
    error instanceof OutdatedPackagerError
      ? {text: translate('p4.refresh'), run: () => location.reload()}
      : error instanceof UserError && error.remedy;
  // Bound to the error, so that drawing again, as for another language, does not log it twice.
  useEffect(() => {
    if (error) console.error(error);
  }, [error]);
  return (
    <Dialog isOpen={error !== null} onClose={close} label={translate('p4.error')} className={styles.dialog}>
      <header>{translate('p4.error')}</header>
      <div className={styles.body}>
        {explain(error, translate)}
        <div className={`${buttonRow} ${styles.buttons}`}>
          {isUnexpected(error) && FEEDBACK_PRIMARY.link && (
            <TextLink text={translate('p4.reportBug')} href={FEEDBACK_PRIMARY.link} newTab />
          )}
          {remedy && (
            <Button
              text={remedy.text}
              onClick={() => {
                // Closes first: the remedy may set a new error, which closing afterwards would
                // wipe out.
                close();
                remedy.run();
              }}
            />
          )}
          <Button text={translate('p4.close')} secondary={Boolean(remedy)} onClick={close} />
        </div>
      </div>
    </Dialog>
  );
}

/**
 * Kinds that `explain` has a text of its own for; anything else is offered for reporting. A new
 * kind with its own text belongs in both places. Null counts as unexpected too, but the dialog is
 * closed then.
 */
const expected = [UserError, UnknownNetworkError, OutdatedPackagerError, CannotAccessProjectError];
const isUnexpected = (error: unknown): boolean => !expected.some(kind => error instanceof kind);

function explain(error: unknown, translate: Translate): ReactNode {
  if (error instanceof UserError) return <p>{error.message}</p>;
  if (error instanceof UnknownNetworkError) {
    // The address is both the text and the target of the link that takes the place of "{url}" in
    // the message.
    const url = {text: error.url, href: error.url, newTab: true};
    return (
      <p>
        <MessageWithLinks message={translate('p4.networkError')} values={{url}} />
      </p>
    );
  }
  if (error instanceof OutdatedPackagerError) {
    return (
      <>
        <p>{translate('p4.outdated')}</p>
        <p>
          <i>{String(error)}</i>
        </p>
      </>
    );
  }
  if (error instanceof CannotAccessProjectError) return <NoAccess translate={translate} />;
  return <p>{translate('p4.errorMessage', {error: String(error)})}</p>;
}

function NoAccess({translate}: {translate: Translate}) {
  // Only the first mirror is named, by its host. `new URL` throws when there is no address to
  // parse, so this text relies on at least one mirror being set.
  const [mirror] = severalAddresses(addresses.scratchApiMirrors);
  return (
    <>
      <p>{translate('p4.cannotAccessProject', {domain: new URL(mirror).hostname})}</p>
      <p>{translate('select.unsharedProjects')}</p>
      <UnsharedProjectsLink />
      <p>{translate('p4.cannotAccessProjectCaching')}</p>
    </>
  );
}
