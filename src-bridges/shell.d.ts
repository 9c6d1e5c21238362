/** The way to the main process that the desktop runtime gives a bridge script. Pages never see it. */
declare const shell: import('../platform/desktop-runtime').BridgeLink;
/** See src-main/windows/bridge-script.ts. */
declare const addressOverrides: Partial<import('../common/addresses').Addresses>;
