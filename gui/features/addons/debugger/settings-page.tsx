/*
 * Builds the debugger's section of the settings window from the definitions, so a switch added
 * there appears here in the same order, with its label and help, unless its id begins with
 * "stage_".
 */
import {SectionPage} from '../../settings-window/section-page';
import {debuggerSettingDefinitions, debuggerSettings, type DebuggerSetting} from './settings';

/** The page of the editor itself has those of the stage's buttons. */
const ids = (Object.keys(debuggerSettingDefinitions) as DebuggerSetting[]).filter(id => !id.startsWith('stage_'));

export default function DebuggerSettingsPage() {
  return (
    <SectionPage
      sections={[
        {
          title: {id: 'zp.menuBar.debugger', defaultMessage: 'Debugger'},
          entries: ids.map(id => {
            const {label, help} = debuggerSettingDefinitions[id];
            return {setting: debuggerSettings[id], label, help};
          })
        }
      ]}
    />
  );
}
