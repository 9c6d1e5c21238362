/*
 * Holds the table of alerts: for each id its text, its look, how long it stays and which alerts it
 * replaces. The texts are react-intl descriptors, not finished strings. The lists of ids name
 * groups whose members take each other's place, such as the stages of a save, and the small
 * objects after them hold looks shared by several entries. Each entry of alertCatalogue joins
 * these parts, mostly with object spreads. It is data alone; showing, timing and clearing are up
 * to whoever reads the table.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import successIcon from './success.svg';

/** STANDARD and EXTENSION alerts pop up over the editor; of the INLINE ones the first is shown as a short notice. */
export const AlertKind = {STANDARD: 'STANDARD', EXTENSION: 'EXTENSION', INLINE: 'INLINE'} as const;
/**
 * Works because each key equals its value. Type and constant share one name, so one import brings
 * both.
 */
export type AlertKind = keyof typeof AlertKind;
export const AlertLevel = {SUCCESS: 'success', INFO: 'info', WARN: 'warn'} as const;
/**
 * Taken from the values, since here the keys are in capitals and the values are not.
 */
export type AlertLevel = (typeof AlertLevel)[keyof typeof AlertLevel];

export interface CatalogueEntry {
  /**
   * Clear lists refer to it as a plain string, so a renamed id has to be changed there too; the
   * compiler does not notice a stale one.
   */
  alertId: string;
  /** STANDARD when absent. */
  alertType?: AlertKind;
  level: AlertLevel;
  content: MessageDescriptor;
  /** Ids of the alerts that this one replaces. */
  clearList?: string[];
  /**
   * Left out for work in progress, whose length is not known beforehand, and for errors with a
   * close button.
   */
  maxDisplaySecs?: number;
  closeButton?: boolean;
  iconURL?: string;
  /**
   * No entry sets this together with iconURL: one marks work in progress, the other a result.
   */
  iconSpinner?: boolean;
  showDownload?: boolean;
  showSaveNow?: boolean;
}

/**
 * react-intl finds translations by id, so the ids have to stay as they are, uneven capitals
 * included; defaultMessage serves when there is none. The keys here are not always alert ids:
 * savedToDisk belongs to zpSaveToDiskSuccess. Whoever formats cloudInfo has to supply
 * learnMoreLink.
 */
const messages = defineMessages({
  createSuccess: {id: 'gui.alerts.createsuccess', defaultMessage: 'New project created.'},
  createCopySuccess: {id: 'gui.alerts.createcopysuccess', defaultMessage: 'Project saved as a copy.'},
  createRemixSuccess: {id: 'gui.alerts.createremixsuccess', defaultMessage: 'Project saved as a remix.'},
  creating: {id: 'gui.alerts.creating', defaultMessage: 'Creating new…'},
  creatingCopy: {id: 'gui.alerts.creatingCopy', defaultMessage: 'Copying project…'},
  creatingRemix: {id: 'gui.alerts.creatingRemix', defaultMessage: 'Remixing project…'},
  creatingError: {id: 'gui.alerts.creatingError', defaultMessage: 'Could not create the project. Please try again!'},
  savingError: {id: 'gui.alerts.savingError', defaultMessage: 'Project could not save.'},
  saveSuccess: {id: 'gui.alerts.savesuccess', defaultMessage: 'Project saved.'},
  savedToDisk: {id: 'zp.alerts.savedToDisk', defaultMessage: 'Saved to your computer.'},
  savedBeforeChanges: {
    id: 'zp.alerts.savedBeforeChanges',
    defaultMessage: 'Saved. What you have changed since is not in the file yet.'
  },
  saving: {id: 'gui.alerts.saving', defaultMessage: 'Saving project…'},
  gitCommitting: {id: 'vn.alerts.gitCommitting', defaultMessage: 'Committing to Git…'},
  gitPushing: {id: 'vn.alerts.gitPushing', defaultMessage: 'Pushing to remote…'},
  gitPulling: {id: 'vn.alerts.gitPulling', defaultMessage: 'Pulling from remote…'},
  gitCommitSuccess: {id: 'vn.alerts.gitCommitSuccess', defaultMessage: 'Committed to Git.'},
  gitPushSuccess: {id: 'vn.alerts.gitPushSuccess', defaultMessage: 'Pushed to remote.'},
  gitPullSuccess: {id: 'vn.alerts.gitPullSuccess', defaultMessage: 'Pulled from remote.'},
  creatingRestorePoint: {id: 'zp.alerts.creatingRestorePoint', defaultMessage: 'Creating restore point…'},
  restorePointSuccess: {id: 'zp.alerts.restorePointSuccess', defaultMessage: 'Access restore points in "File"'},
  restorePointError: {id: 'zp.alerts.restorePointError', defaultMessage: 'Could not create restore point'},
  cloudInfo: {
    id: 'gui.alerts.cloudInfo',
    defaultMessage: 'Please note, cloud variables only support numbers, not letters or symbols. {learnMoreLink}'
  },
  importing: {id: 'gui.alerts.importing', defaultMessage: 'Importing…'},
  listImportError: {
    id: 'gui.monitors.listImportError',
    defaultMessage: 'The list could not be imported. Check the file and column number, then try again.'
  },
  backpackSaved: {id: 'vn.alerts.backpackSaved', defaultMessage: 'Saved to your backpack.'},
  backpackInserted: {id: 'vn.alerts.backpackInserted', defaultMessage: 'Added from your backpack.'}
});

/**
 * saveSuccess and saving are in it too, so news about creating a project also takes away the
 * notice of a save.
 */
const projectAlerts = [
  'createSuccess',
  'creating',
  'createCopySuccess',
  'creatingCopy',
  'createRemixSuccess',
  'creatingRemix',
  'saveSuccess',
  'saving'
];
/**
 * Contains savingError, so a new save removes the warning of the last one. It also names the
 * restore point alerts, while those clear only each other.
 */
const savingAlerts = [
  'saveSuccess',
  'saving',
  'savingError',
  'zpSaveToDiskSuccess',
  'zpSavedBeforeChanges',
  'zpCreatingRestorePoint',
  'zpRestorePointSuccess',
  'zpRestorePointError'
];
/**
 * Shared by all six git entries, so each stage takes the place of the one before.
 */
const gitAlerts = ['gitCommitting', 'gitPushing', 'gitPulling', 'gitCommitSuccess', 'gitPushSuccess', 'gitPullSuccess'];
const backpackAlerts = ['backpackSaved', 'backpackInserted'];

/**
 * The const assertion keeps the level a literal type; as a plain string it would not fit
 * CatalogueEntry. Shared looks that set no alertType make STANDARD alerts.
 */
const done = {iconURL: successIcon, level: 'success'} as const;
const failed = {closeButton: true, level: 'warn'} as const;
const busy = {iconSpinner: true, level: 'success'} as const;
const projectDone = {...done, clearList: projectAlerts, maxDisplaySecs: 5};
const inlineDone = {...done, alertType: 'INLINE', maxDisplaySecs: 3} as const;
const inlineBusy = {iconSpinner: true, level: 'info', alertType: 'INLINE'} as const;

/**
 * Later properties win in an object literal, so a value that differs from a shared look has to
 * follow its spread: zpSavedBeforeChanges turns 3 seconds into 5, and zpRestorePointError also
 * turns the level into 'warn'. A clearList with the entry's own id lets a repeated alert replace
 * its predecessor. No clearList names importingAsset, so no other entry of this table takes it
 * away.
 */
export const alertCatalogue: readonly CatalogueEntry[] = [
  {alertId: 'createSuccess', content: messages.createSuccess, ...projectDone},
  {alertId: 'createCopySuccess', content: messages.createCopySuccess, ...projectDone},
  {alertId: 'createRemixSuccess', content: messages.createRemixSuccess, ...projectDone},
  {alertId: 'creating', content: messages.creating, clearList: projectAlerts, ...busy},
  {alertId: 'creatingCopy', content: messages.creatingCopy, clearList: projectAlerts, ...busy},
  {alertId: 'creatingRemix', content: messages.creatingRemix, clearList: projectAlerts, ...busy},
  {alertId: 'creatingError', content: messages.creatingError, clearList: projectAlerts, ...failed},
  {alertId: 'savingError', content: messages.savingError, clearList: projectAlerts, ...failed, showDownload: true},
  {alertId: 'saveSuccess', content: messages.saveSuccess, clearList: savingAlerts, ...inlineDone},
  {
    alertId: 'zpSaveToDiskSuccess',
    content: messages.savedToDisk,
    clearList: savingAlerts.filter(id => id !== 'zpSaveToDiskSuccess'),
    ...inlineDone
  },
  {
    alertId: 'zpSavedBeforeChanges',
    content: messages.savedBeforeChanges,
    clearList: savingAlerts,
    ...inlineDone,
    maxDisplaySecs: 5
  },
  {alertId: 'saving', content: messages.saving, clearList: savingAlerts, ...inlineBusy},
  {alertId: 'gitCommitting', content: messages.gitCommitting, clearList: gitAlerts, ...inlineBusy},
  {alertId: 'gitPushing', content: messages.gitPushing, clearList: gitAlerts, ...inlineBusy},
  {alertId: 'gitPulling', content: messages.gitPulling, clearList: gitAlerts, ...inlineBusy},
  {alertId: 'gitCommitSuccess', content: messages.gitCommitSuccess, clearList: gitAlerts, ...inlineDone},
  {alertId: 'gitPushSuccess', content: messages.gitPushSuccess, clearList: gitAlerts, ...inlineDone},
  {alertId: 'gitPullSuccess', content: messages.gitPullSuccess, clearList: gitAlerts, ...inlineDone},
  {
    alertId: 'zpCreatingRestorePoint',
    content: messages.creatingRestorePoint,
    clearList: ['zpRestorePointSuccess', 'zpRestorePointError'],
    ...inlineBusy
  },
  {
    alertId: 'zpRestorePointSuccess',
    content: messages.restorePointSuccess,
    clearList: ['zpCreatingRestorePoint', 'zpRestorePointError'],
    ...inlineDone
  },
  {
    alertId: 'zpRestorePointError',
    content: messages.restorePointError,
    clearList: ['zpCreatingRestorePoint', 'zpRestorePointSuccess'],
    ...inlineDone,
    maxDisplaySecs: 5,
    level: 'warn'
  },
  {
    alertId: 'cloudInfo',
    content: messages.cloudInfo,
    clearList: ['cloudInfo'],
    closeButton: true,
    maxDisplaySecs: 15,
    level: 'success'
  },
  {alertId: 'importingAsset', content: messages.importing, ...busy},
  {
    alertId: 'listImportError',
    content: messages.listImportError,
    clearList: ['listImportError'],
    closeButton: true,
    level: 'warn'
  },
  {alertId: 'backpackSaved', content: messages.backpackSaved, clearList: backpackAlerts, ...inlineDone},
  {alertId: 'backpackInserted', content: messages.backpackInserted, clearList: backpackAlerts, ...inlineDone}
];
