import {defineMessages, type IntlShape} from 'react-intl';

/** Points that the editor makes by itself have English titles, in whatever language they are shown later. */
const ownTitles = defineMessages({
  git: {id: 'zp.restorePoints.beforeGit', defaultMessage: 'Before git restore'},
  text: {id: 'zp.restorePoints.beforeText', defaultMessage: 'Before text was saved'},
  textAfterwards: {id: 'zp.restorePoints.afterText', defaultMessage: 'After text was saved'},
  room: {id: 'zp.restorePoints.beforeRoom', defaultMessage: 'Before joining collaboration'},
  otherPage: {id: 'zp.restorePoints.beforeOtherPage', defaultMessage: 'Before external load'}
});

const findOwnTitle = (title: string) => Object.values(ownTitles).find(({defaultMessage}) => defaultMessage === title);

/** It does not tell what the project was called. */
export const isOwnTitle = (title: string): boolean => findOwnTitle(title) !== undefined;

export function shownTitle(title: string, {formatMessage}: Pick<IntlShape, 'formatMessage'>): string {
  const own = findOwnTitle(title);
  return own ? formatMessage(own) : title;
}
