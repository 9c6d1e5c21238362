import {useContext} from 'react';
import {IntlContext, type IntlShape, type MessageDescriptor} from 'react-intl';
import {fillText} from './page-text';

type Formatter = Pick<IntlShape, 'locale' | 'formatMessage' | 'formatDate' | 'formatTime' | 'formatNumber'>;

/** English, for components that are shown without the editor around them. */
const fallback = {
  locale: 'en',
  formatMessage: ({id, defaultMessage}: MessageDescriptor, values?: Record<string, unknown>) =>
    fillText(String(defaultMessage ?? id), values),
  formatDate: (value: number | string | Date) => new Date(value).toLocaleDateString(),
  formatTime: (value: number | string | Date) => new Date(value).toLocaleTimeString(),
  formatNumber: (value: number) => Number(value).toLocaleString()
} as unknown as Formatter;

/** The page's formatter; one is always there. */
export const useGuiIntl = (): Formatter => useContext(IntlContext) ?? fallback;
