import {TriangleAlert} from 'lucide-react';
import {FormattedMessage, type MessageDescriptor} from 'react-intl';
import {APP_NAME} from '../../../ui/desktop/brand';
import styles from './warning.module.css';

interface Props {
  /** A paragraph each. */
  messages: readonly MessageDescriptor[];
  /** "status" where nothing around it is read out by itself. */
  role?: 'status';
}

/** What an extension could do to the user. */
export const Warning = ({messages, role}: Props) => (
  <div className={styles.warning} role={role}>
    <TriangleAlert size={16} aria-hidden />
    <div>
      {messages.map(message => (
        <p key={message.id}>
          <FormattedMessage {...message} values={{APP_NAME}} />
        </p>
      ))}
    </div>
  </div>
);
