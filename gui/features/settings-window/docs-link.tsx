import {FormattedMessage} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';

/** To a page of the documentation, where there is one. */
export const DocsLink = ({slug}: {slug: string}) =>
  addresses.documentation && (
    <a href={`${addresses.documentation}/advanced/${slug}`} target="_blank" rel="noopener noreferrer">
      <FormattedMessage id="gui.alerts.cloudInfoLearnMore" defaultMessage="Learn more." />
    </a>
  );
