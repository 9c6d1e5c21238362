import type {ComponentProps} from 'react';
import {communityUrl} from './links';

/** Opens a page of the community, or an editor, in a window of its own. A plain text where there is no community. */
export function CommunityLink({to, ...others}: {to: string} & ComponentProps<'a'>) {
  const url = communityUrl(to);
  return <a {...others} {...(url && {href: url, target: '_blank', rel: 'noopener noreferrer'})} />;
}
