/*
 * Puts one question of a project before the user and passes the meaning of the pressed button back
 * to the queue in account-questions. formOf picks icon, title and buttons by the kind of question,
 * and Said writes the text between them. The buttons stay disabled until useHeldPage reports
 * ready, and closing before that does nothing either. An answer takes the question out of the
 * queue, after which ConsentOverlay shows the next one in a fresh window, or nothing.
 */
import {Activity, Gem, Plug, ShieldQuestionMark, type LucideIcon} from 'lucide-react';
import {useEffect, useRef, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useAccount} from '../../../ui/accounts/account-session';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useHeldPage} from '../extensions/security/use-held-page';
import type {AccountAnswer, AccountQuestion, AskedQuestion} from './account-questions';
import styles from './consent-window.module.css';
import {groupScopes} from './scope-texts';

const messages = defineMessages({
  thisProject: {id: 'vn.talvoConsent.thisProject', defaultMessage: 'This project'},
  notNow: {id: 'vn.talvoConsent.notNow', defaultMessage: 'Not now'},
  cancel: {id: 'vn.talvoConsent.cancel', defaultMessage: 'Cancel'},
  connect: {id: 'vn.talvoConsent.connect', defaultMessage: 'Connect'},
  allowAll: {id: 'vn.talvoConsent.allowAll', defaultMessage: 'Allow all projects'},
  justThis: {id: 'vn.talvoConsent.justThis', defaultMessage: 'Just this project'},
  allow: {id: 'vn.talvoConsent.allow', defaultMessage: 'Allow'},
  allowPayment: {id: 'vn.talvoConsent.allowPayment', defaultMessage: 'Allow payment'},
  shareTitle: {id: 'vn.talvoConsent.shareTitle', defaultMessage: 'Show activity on your profile?'},
  connectTitle: {id: 'vn.talvoConsent.connectTitle', defaultMessage: 'Connect to Ovelt Accounts'},
  paymentTitle: {id: 'vn.talvoConsent.paymentTitle', defaultMessage: 'Confirm payment'},
  confirmTitle: {id: 'vn.talvoConsent.confirmTitle', defaultMessage: 'Confirm Ovelt Accounts action'}
});
/**
 * A form can name only texts that stand in messages, so a misspelt name fails the type check.
 */
type MessageName = keyof typeof messages;

/**
 * What differs between the kinds of question outside of their text; the window draws all forms in
 * the same way.
 */
interface Form {
  icon: LucideIcon;
  title: MessageName;
  /** The safe answer stands first, is filled, and is what closing means. */
  buttons: Array<[MessageName, AccountAnswer]>;
}

/**
 * The one form of the four that offers 'all', so no other question can be answered for every
 * project.
 */
const share: Form = {
  icon: Activity,
  title: 'shareTitle',
  buttons: [
    ['notNow', 'no'],
    ['allowAll', 'all'],
    ['justThis', 'yes']
  ]
};
const consent: Form = {
  icon: Plug,
  title: 'connectTitle',
  buttons: [
    ['notNow', 'no'],
    ['connect', 'yes']
  ]
};
const confirm: Form = {
  icon: ShieldQuestionMark,
  title: 'confirmTitle',
  buttons: [
    ['cancel', 'no'],
    ['allow', 'yes']
  ]
};
/**
 * Gives the same two answers as confirm; only the icon, the title and the wording of the yes
 * button differ.
 */
const payment: Form = {
  icon: Gem,
  title: 'paymentTitle',
  buttons: [
    ['cancel', 'no'],
    ['allowPayment', 'yes']
  ]
};

/**
 * A confirm question divides once more by its payment: with {amount: 5, recipient: 'x'} it gets
 * the payment form, without one the confirm form. Whatever is neither confirm nor share ends up as
 * consent, so a new kind of question needs its own case here.
 */
function formOf(question: AccountQuestion): Form {
  if (question.kind === 'confirm') return question.payment ? payment : confirm;
  return question.kind === 'share' ? share : consent;
}

/** A project asks for something of the user's account. */
export default function ConsentWindow({question, answer}: AskedQuestion) {
  const {formatMessage} = useIntl();
  const body = useRef<HTMLDivElement>(null);
  const safe = useRef<HTMLButtonElement>(null);
  // Reads isReady, which is declared only below. That holds as long as nobody calls deny before
  // useHeldPage has returned; until then the read would throw a ReferenceError.
  const deny = (): void => {
    if (isReady) answer('no');
  };
  const isReady = useHeldPage(body, deny);
  // A disabled button cannot take the focus, so this waits for the drawing in which isReady has
  // enabled it. The first button means 'no', so pressing Enter right away refuses.
  useEffect(() => {
    if (isReady) safe.current!.focus();
  }, [isReady]);
  const {icon: Icon, title, buttons} = formOf(question);
  return (
    <WindowedModal
      id="talvoconsentmodal"
      contentLabel="Ovelt Accounts"
      centered
      onRequestClose={() => {
        // Closing is a refusal and does not leave the question open: the promise from ask resolves
        // with 'no'.
        deny();
        // The window goes when the answered question has left the queue, and stays when deny did
        // nothing.
        return false;
      }}
    >
      <div ref={body} className={styles.body} role="alert">
        <Icon className={styles.icon} aria-hidden />
        <h2>{formatMessage(messages[title])}</h2>
        <Said question={question} />
      </div>
      <footer className={styles.buttons}>
        {buttons.map(([name, meaning], i) => (
          <button
            key={name}
            ref={i === 0 ? safe : undefined}
            type="button"
            className={i === 0 ? 'button button-primary' : 'button'}
            disabled={!isReady}
            onClick={() => answer(meaning)}
          >
            {formatMessage(messages[name])}
          </button>
        ))}
      </footer>
    </WindowedModal>
  );
}

function Said({question}: {question: AccountQuestion}): ReactNode {
  const {formatMessage} = useIntl();
  // Without a signed-in user the texts are still written, with nothing after the @.
  const user = useAccount().user?.username ?? '';
  if (question.kind === 'confirm') {
    if (question.payment) {
      // Both are of unknown type, so String makes text of whatever stands there: 5 becomes "5",
      // and a missing amount "undefined".
      const {amount, recipient} = question.payment;
      return (
        <p className={styles.said}>
          <FormattedMessage
            id="vn.talvoConsent.payment"
            defaultMessage="Allow payment of {amount} credits to {recipient}?"
            values={{amount: String(amount), recipient: <b key="recipient">@{String(recipient)}</b>}}
          />
        </p>
      );
    }
    // The label goes in as a React child, so markup in a project's words shows as plain
    // characters.
    return (
      <>
        <p className={styles.said}>
          <FormattedMessage
            id="vn.talvoConsent.confirm"
            defaultMessage="This project wants to {label} as @{user}."
            values={{label: <b key="label">{question.label}</b>, user}}
          />
        </p>
        <p>
          <FormattedMessage
            id="vn.talvoConsent.confirmTrust"
            defaultMessage="Only allow this if you trust the project."
          />
        </p>
      </>
    );
  }
  // An empty name falls back too, which ?? would not do.
  const name = question.project || formatMessage(messages.thisProject);
  if (question.kind === 'share') {
    return (
      <p className={styles.said}>
        <FormattedMessage
          id="vn.talvoConsent.share"
          defaultMessage={'"{name}" wants to show that you\'re using it on your Ovelt Accounts profile (@{user}).'}
          values={{name, user}}
        />
      </p>
    );
  }
  // Only consent is left here, so scopes exists. An empty list gives no groups, and the text then
  // says that just public info is read.
  const groups = groupScopes(question.scopes, formatMessage);
  return (
    <>
      <p className={styles.said}>
        <FormattedMessage
          id="vn.talvoConsent.connectTo"
          defaultMessage={'"{name}" wants to use your Ovelt Accounts account (@{user}) to:'}
          values={{name, user}}
        />
      </p>
      {groups.length === 0 ? (
        <p>
          <FormattedMessage
            id="vn.talvoConsent.noScopes"
            defaultMessage="This just lets the project read your public Ovelt Accounts info."
          />
        </p>
      ) : (
        <dl className={styles.scopes}>
          {groups.map(([label, texts]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>
                <ul>
                  {texts.map(text => (
                    <li key={text}>{text}</li>
                  ))}
                </ul>
              </dd>
            </div>
          ))}
        </dl>
      )}
    </>
  );
}
