import type {MessageDescriptor} from 'react-intl';

/** Extensions with a peripheral, by id; the extension library's catalogue enters its own. */
export const connectableExtensions =
  new Map<string, {name: MessageDescriptor | string; connectionSmallIconURL?: string}>();
