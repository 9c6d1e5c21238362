/*
 * Lets gamepads drive the project and puts a button in the stage header that opens a window for
 * the mapping. The mapping lives in a stage comment of the project: the input reads it from there,
 * and so does the window while it is open. A change in the window is written back to that comment,
 * not handed to the input directly.
 */
import {Gamepad2} from 'lucide-react';
import {useEffect, useState} from 'react';
import {GamepadInput} from '../../../../../player/gamepad/gamepad-input';
import {defaultMapping, mappingIn, MAPPING_MARKER, readMapping} from '../../../../../player/gamepad/mapping';
import {IconButton} from '../../../../../ui/controls/icon-button';
import {AddonWindow} from '../../../../../ui/windows/addon-window';
import {writeStageComment} from '../../../../base/workspace/stage-comment';
import type {Userscript} from '../../api';
import {followProject} from '../../follow-project';
import {useAddonSetting} from '../../use-addon-setting';
import {useEachFrame} from '../../use-each-frame';
import {connected, GamepadSettings} from './gamepad-settings';
import style from './style.css?inline';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  const input = new GamepadInput(vm);
  addon.self.whileOn(() => {
    // One follower keeps the input's mapping that of the project, the other end stops the input;
    // both must run when the addon goes off.
    const ends = [followProject(vm, () => (input.mapping = readMapping(vm))), input.start()];
    return () => ends.forEach(end => end());
  });
  addon.tab.show(
    function GamepadButton() {
      const count = useEachFrame(() => connected().length);
      // A connected gamepad brings the button back even if the setting hides it.
      const isHidden = useAddonSetting(addon, 'hide') && !count;
      const [isOpen, setIsOpen] = useState(false);
      const [mapping, setMapping] = useState(defaultMapping);
      // The project is followed only while the window is open, and read anew each time it opens.
      useEffect(() => (isOpen ? followProject(vm, () => setMapping(readMapping(vm))) : undefined), [isOpen]);
      return (
        <>
          {!isHidden && (
            <IconButton
              icon={Gamepad2}
              title={msg('gamepad')}
              size={20}
              isPressed={isOpen}
              onClick={() => setIsOpen(!isOpen)}
            />
          )}
          {isOpen && (
            <AddonWindow
              id="gamepad"
              title={msg('gamepad')}
              width={460}
              height={430}
              minWidth={380}
              x={Math.max(8, (innerWidth - 460) / 2)}
              y={120}
              onClose={() => setIsOpen(false)}
              onMinimize={() => setIsOpen(false)}
              destroyOnMinimize
            >
              <GamepadSettings
                mapping={mapping}
                msg={msg}
                onChange={changed => {
                  // Shows the choice at once, without waiting for the project to report it.
                  setMapping(changed);
                  // The test recognises a comment that holds a mapping already. The marker after
                  // the JSON belongs to the format.
                  writeStageComment(
                    vm,
                    text => mappingIn(text) !== null,
                    `${msg('gamepad')}\n${JSON.stringify(changed)}${MAPPING_MARKER}`
                  );
                }}
              />
            </AddonWindow>
          )}
        </>
      );
    },
    {slot: 'stage-header', order: 3}
  );
};

export const resources = {'userscript.js': run, 'style.css': style};
