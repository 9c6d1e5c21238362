import type {ComponentType, ReactNode} from 'react';
import type {GuiStorage} from '../../storage/gui-storage';
import type {SecurityPolicy} from '../../vm/extensions/capabilities';
import type {DesktopFileHandle} from './desktop/file-handle';
import type {SavePicker} from './project-file';
import type {VM} from '../../vm/virtual-machine';

export interface AboutEntry {
  title: string;
  onClick: () => void;
  icon: 'computer' | 'shield' | 'info' | 'code';
}

export interface ServerOptions {
  originalId?: string | null;
  isCopy?: 1;
  isRemix?: 1;
  title?: string;
}
export interface ServerAnswer {
  id?: string | number;
  [further: string]: unknown;
}
/** Without an id the server makes a new project, and says which. */
export type SaveToServer = (projectId: string | null, json: string, options: ServerOptions) => Promise<ServerAnswer>;

export interface ProjectStatistics {
  projectName: string;
  language: string;
  spriteCount: number;
  blocksCount: number;
  costumesCount: number;
  listsCount: number;
  scriptCount: number;
  soundsCount: number;
  variablesCount: number;
}

/** Answers that the page gives in place of the extension security policy. */
export type SecurityOverrides = Partial<SecurityPolicy>;

/**
 * What the editor is told from outside. The page gives the first group; each wrapper between the page and the editor
 * passes on everything, and adds what it answers for.
 */
export interface EditorProps {
  isScratchDesktop?: boolean;
  isFullScreen?: boolean;
  isPlayerOnly?: boolean;
  isEmbedded?: boolean;
  showTelemetryModal?: boolean;
  /** The user's choice so far. */
  isTelemetryEnabled?: boolean;
  canEditTitle?: boolean;
  canManageFiles?: boolean;
  canSave?: boolean;
  canCreateNew?: boolean;
  canCreateCopy?: boolean;
  canRemix?: boolean;
  canShare?: boolean;
  /** The Share button is there before anybody can share. */
  showComingSoon?: boolean;
  canChangeLanguage?: boolean;
  canChangeTheme?: boolean;
  isTotallyNormal?: boolean;
  canUseCloud?: boolean;
  canModifyCloudData?: boolean;
  hasCloudPermission?: boolean;
  cloudHost?: string;
  username?: string;
  backpackVisible?: boolean;
  backpackHost?: string;
  attachKeyboardEvents?: boolean;
  onGreenFlag?: () => void;
  showOpenFilePicker?: () => Promise<DesktopFileHandle[]>;
  showSaveFilePicker?: SavePicker;
  children?: ReactNode;

  /** For a page that keeps projects on a server. */
  projectId?: string | number;
  projectHost?: string;
  projectToken?: string;
  assetHost?: string;
  isShared?: boolean;
  autoSaveIntervalSecs?: number;
  onUpdateProjectData?: SaveToServer;
  onUpdateProjectThumbnail?: (projectId: string, picture: Blob) => Promise<unknown> | void;
  onProjectTelemetryEvent?: (event: string, statistics: ProjectStatistics) => void;
  onTelemetryModalOptIn?: () => void;
  onTelemetryModalOptOut?: () => void;
  onTelemetryModalCancel?: () => void;
  onShowPrivacyPolicy?: () => void;
  /** The user shares the project. */
  onShare?: () => void;
  onRemixing?: (isRemixing: boolean) => void;
  /** Each gets an operation of the project saver, and null when that goes. */
  onSetProjectThumbnailer?: (takeThumbnail: ((callback: (pngDataUrl: string) => void) => void) | null) => void;
  onSetProjectSaver?: (save: (() => void) | null) => void;
  onSetLanguage?: (locale: string) => void;
  onStorageInit?: (storage: GuiStorage) => void;
  onVmInit?: (vm: VM) => void;
  onUpdateProjectId?: (projectId: string) => void;
  /** Each time that a project is shown. */
  onProjectLoaded?: () => void;

  /** From the store wrapper on. */
  vm?: VM;
  /** From the desktop bridge. */
  projectTitle?: string;
  onUpdateProjectTitle?: (title: string, isDefault: boolean) => void;
  onClickAddonSettings?: (addonId?: string) => void;
  onClickNewWindow?: () => void;
  onClickPackager?: () => void;
  onClickAbout?: AboutEntry[] | (() => void);
  securityManager?: SecurityOverrides;
  /** From the project saver: a new project is on its way. */
  isCreating?: boolean;
  /** From the project fetcher. */
  fetchingProject?: boolean;
  /** From the virtual machine manager. */
  isLoading?: boolean;
  /** From the file uploader. */
  onStartSelectingFileUpload?: () => void;
}

export type EditorWrapper = (Inner: ComponentType<EditorProps>) => ComponentType<EditorProps>;
