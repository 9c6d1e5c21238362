/*
 * Draws one entry of the extension library: picture, state, name, description and a line of facts.
 * The name is a link when the entry has an `href`, and otherwise a button that hands the entry to
 * `onChoose`. The card keeps no state of its own; the parent says whether the entry is loaded or
 * loading, and loading takes precedence. `Facts` gathers the optional details and draws nothing
 * when there are none.
 */
import {Check} from 'lucide-react';
import {Fragment, memo, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {Spinner} from '../../../../ui/controls/spinner';
import {unknownPicture, type Credit} from '../../../base/extension-catalogue/catalogue';
import type {ShownItem} from './library-items';
import styles from './extension-library.module.css';

const messages = defineMessages({
  loaded: {id: 'zp.extensionLibrary.loaded', defaultMessage: 'Loaded'},
  bluetooth: {id: 'zp.extensionLibrary.bluetooth', defaultMessage: 'Bluetooth'},
  internet: {id: 'zp.extensionLibrary.internet', defaultMessage: 'Internet'}
});

interface Props {
  item: ShownItem;
  isLoaded: boolean;
  isLoading: boolean;
  /**
   * Must keep its identity between renders, as must `item`: `memo` compares props by identity, and
   * a new function would redraw the card each time the parent renders.
   */
  onChoose: (item: ShownItem) => void;
}

/** The whole card chooses; the links in its last line lie above that. */
export const ExtensionCard = memo(({item, isLoaded, isLoading, onChoose}: Props) => {
  const loaded = useIntl().formatMessage(messages.loaded);
  const {name, description, iconURL, insetIconURL, href} = item;
  return (
    <article className={`card ${styles.extension}`}>
      <img
        className={styles.picture}
        src={iconURL}
        alt=""
        loading="lazy"
        decoding="async"
        draggable={false}
        onError={({currentTarget}) => {
          // An error while `src` already reads as the fallback changes nothing. Without this check
          // a fallback that cannot be drawn would be set again after its own error, without end.
          if (currentTarget.src !== unknownPicture) currentTarget.src = unknownPicture;
        }}
      />
      {insetIconURL && (
        <span className={styles.inset}>
          <img src={insetIconURL} alt="" draggable={false} />
        </span>
      )}
      {isLoading ? (
        <Spinner small className={styles.loaded} />
      ) : (
        isLoaded && (
          <span className={styles.loaded} role="img" title={loaded} aria-label={loaded}>
            <Check size={14} />
          </span>
        )
      )}
      <div className={styles.text}>
        {href ? (
          <a className={styles.name} href={href} target="_blank" rel="noopener noreferrer">
            {name}
          </a>
        ) : (
          <button type="button" className={styles.name} onClick={() => onChoose(item)}>
            {name}
          </button>
        )}
        {description && <p>{description}</p>}
        <Facts item={item} />
      </div>
    </article>
  );
});

function Facts({item}: {item: ShownItem}) {
  const {formatMessage} = useIntl();
  const {docsURI, samples, credits, collaborator, bluetoothRequired, internetConnectionRequired} = item;
  // `flatMap` drops the needs that do not apply: with Bluetooth required and no internet, the list
  // is just the text for Bluetooth.
  const needs = [bluetoothRequired && messages.bluetooth, internetConnectionRequired && messages.internet].flatMap(
    message => (message ? formatMessage(message) : [])
  );
  // Details that are missing leave `undefined`, `false` or, for an empty credits list, 0. The
  // filter at the end removes them, so that no stray 0 or empty span is drawn.
  const facts: ReactNode[] = [
    docsURI && (
      <Link href={docsURI}>
        <FormattedMessage id="zp.documentation" defaultMessage="Documentation" />
      </Link>
    ),
    samples?.[0] && (
      <Link href={samples[0].href}>
        <FormattedMessage id="zp.sample" defaultMessage="Sample project" />
      </Link>
    ),
    credits?.length && (
      <>
        <FormattedMessage id="zp.createdBy" defaultMessage="Created by:" /> <Credits credits={credits} />
      </>
    ),
    needs.length > 0 && (
      <>
        <FormattedMessage id="gui.extensionLibrary.requires" defaultMessage="Requires" />: {needs.join(', ')}
      </>
    ),
    collaborator && (
      <>
        <FormattedMessage id="gui.extensionLibrary.collaboration" defaultMessage="Collaboration with" />: {collaborator}
      </>
    )
  ].filter(Boolean);
  if (!facts.length) return null;
  return (
    <p className={styles.facts}>
      {facts.map((fact, i) => (
        <span key={i}>{fact}</span>
      ))}
    </p>
  );
}

/**
 * Keys are positions because two credits may have the same name. The comma goes before each credit
 * but the first.
 */
const Credits = ({credits}: {credits: readonly Credit[]}) =>
  credits.map(({name, link}, i) => (
    <Fragment key={i}>
      {i > 0 && ', '}
      {link ? <Link href={link}>{name}</Link> : name}
    </Fragment>
  ));

const Link = ({href, children}: {href: string; children: ReactNode}) => (
  <a href={href} target="_blank" rel="noreferrer">
    {children}
  </a>
);
