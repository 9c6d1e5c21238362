/*
 * Shows a translated sentence with a link to the documentation on unshared projects, which opens
 * in a new tab, or nothing when `documentationPage` gives no address.
 */
import {useTranslation} from '../locales/translate';
import {documentationPage} from './brand';
import {MessageWithLinks} from './links';

/** Where the documentation explains them. Absent while there is none. */
export function UnsharedProjectsLink() {
  const translate = useTranslation();
  const page = documentationPage('advanced/unshared-projects');
  if (!page) return null;
  return (
    <p>
      <MessageWithLinks
        message={translate('select.unsharedProjectsMore')}
        values={{link: {text: page, href: page, newTab: true}}}
      />
    </p>
  );
}
