/*
 * Lists the tags that serve as badges and turns a tag into text, using the formatMessage that the
 * caller passes in.
 */
import type {IntlShape} from 'react-intl';

/** In the order in which an addon shows them. */
export const badgeTags = ['recommended', 'theme', 'beta', 'new', 'danger', 'quenbyeditor', 'brindlow'] as const;

/**
 * Covers more than badgeTags: editor, toolbox, developer, sprites and ui have a text here but are
 * no badges.
 */
const labels = {
  recommended: {id: 'addonsPage.tag.recommended', defaultMessage: 'Recommended'},
  theme: {id: 'addonsPage.tag.theme', defaultMessage: 'Theme'},
  beta: {id: 'addonsPage.tag.beta', defaultMessage: 'Beta'},
  new: {id: 'addonsPage.tag.new', defaultMessage: 'New'},
  danger: {id: 'addonsPage.tag.danger', defaultMessage: 'Danger'},
  quenbyeditor: {id: 'addonsPage.tag.quenbyeditor', defaultMessage: 'QuenbyEditor'},
  brindlow: {id: 'addonsPage.tag.brindlow', defaultMessage: 'Brindlow'},
  editor: {id: 'addonsPage.tag.editor', defaultMessage: 'Editor'},
  toolbox: {id: 'addonsPage.tag.toolbox', defaultMessage: 'Toolbox'},
  developer: {id: 'addonsPage.tag.developer', defaultMessage: 'Developer'},
  sprites: {id: 'addonsPage.tag.sprites', defaultMessage: 'Sprites'},
  ui: {id: 'addonsPage.tag.ui', defaultMessage: 'Interface'}
};

/**
 * A tag without an entry is shown as it is. Object.hasOwn keeps inherited names out: for
 * "constructor" a plain lookup would find a function and hand it to formatMessage.
 */
export const tagLabel = (formatMessage: IntlShape['formatMessage'], tag: string): string =>
  Object.hasOwn(labels, tag) ? formatMessage(labels[tag as keyof typeof labels]) : tag;
