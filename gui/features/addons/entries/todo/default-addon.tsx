/*
 * Shows the to-do list in a window that a published toggle opens and closes. Minimising closes it
 * too, which loses no entries, as the list keeps them in the project.
 */
import {useState} from 'react';
import {AddonWindow} from '../../../../../ui/windows/addon-window';
import {publishToggle} from '../../../../base/commands/tool-window';
import type {Userscript} from '../../api';
import {List} from './list';
import style from './userstyle.css?inline';

const run: Userscript = ({addon, msg}) => {
  let toggle = (): void => {};
  addon.self.whileOn(() => publishToggle('__oveltTodoToggle', () => toggle()));
  addon.tab.show(function ToDo() {
    const [isOpen, setIsOpen] = useState(false);
    // Set anew on each render, so the published function, which calls through this variable, sees
    // the current isOpen. Before the first render it does nothing.
    toggle = () => setIsOpen(!isOpen);
    return (
      isOpen && (
        <AddonWindow
          id="todo"
          title={msg('title')}
          width={320}
          height={430}
          minWidth={260}
          minHeight={260}
          x={Math.max(8, (innerWidth - 320) / 2)}
          y={120}
          onClose={() => setIsOpen(false)}
          onMinimize={() => setIsOpen(false)}
          destroyOnMinimize
        >
          <List msg={msg} />
        </AddonWindow>
      )
    );
  });
};

export const resources = {'userscript.js': run, 'userstyle.css': style};
