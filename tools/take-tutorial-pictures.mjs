// node tools/take-tutorial-pictures.mjs [names]: takes the pictures of all tutorials anew, or of some ("fly"; "clicks" are
// those of buttons), in the editor as it was last built.
// gui/testing/tutorials/scripts.ts says what they show.
import {join} from 'node:path';
import {root} from './setup.mjs';

const {runnerImport} = await import('vite');
const {module} = await runnerImport(join(root, 'gui/testing/tutorials/take-pictures.ts'), {
  root,
  configFile: false,
  logLevel: 'error'
});
await module.takePictures(join(root, 'gui/components/tutorials/content/pictures'), process.argv.slice(2));
process.exit();
