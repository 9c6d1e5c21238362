import type {GlobalPackagerImporter, PackagerPreload} from '../common/desktop-bridge';
import {publishPrompts} from './prompts';
import {publish} from './publish';
import {reportDrops} from './report-drops';

type Imported = {data: Uint8Array<ArrayBuffer>; name: string} | {error: true};

const importFromEditor: GlobalPackagerImporter = () =>
  new Promise((resolve, reject) => {
    const port = shell.openPort('importFromEditor');
    const fail = (): void => reject(new Error('Failed to import'));
    port.onMessage((answer: Imported) => {
      if ('error' in answer) fail();
      else resolve({name: `${answer.name}.sb3`, data: answer.data});
      port.end();
    });
    port.onEnd(fail);
  });

publish('GlobalPackagerImporter', importFromEditor);
publish('IsDesktop', true);
publish('PackagerPreload', {addresses: Object.freeze(addressOverrides)} satisfies PackagerPreload);
publishPrompts();
reportDrops();

const {PromptsPreload} = globalThis as unknown as {PromptsPreload: {alert: typeof alert; confirm: typeof confirm}};
Object.assign(globalThis, {alert: PromptsPreload.alert, confirm: PromptsPreload.confirm});
