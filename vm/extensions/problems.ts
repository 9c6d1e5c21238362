import {formatIfDescriptor} from '../../common/format-descriptor';

/** Why an extension cannot be had. The editor shows these to whoever has chosen it. */
const texts = {
  unknown: 'Unknown extension: {id}',
  notFound: 'Failed to load extension script from {url}',
  unfinished: 'The extension at {url} did not finish loading',
  notRegistered: 'The script at {url} did not register any extension{reason}',
  undescribed: 'The extension does not describe itself',
  silentMenus: "The extension's menus do not answer",
  present: 'An extension with the id "{id}" is already loaded',
  ownId: `The extension's id "{id}" belongs to one of the editor's own`
};

/** In the editor's language. */
export const problem = (name: keyof typeof texts, values: Record<string, string> = {}): Error =>
  new Error(formatIfDescriptor({id: `zp.extensionProblem.${name}`, default: texts[name]}, values));

/** The policy, or the user whom it asks, does not want it. */
export class PermissionDenied extends Error {}
