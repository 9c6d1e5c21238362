// node tools/take-tutorial-pictures.mjs [names]: takes the pictures of all tutorials anew, or of some ("fly"; "clicks" are
// those of buttons), in the editor as it was last built.
// gui/testing/tutorials/scripts.ts says what they show.
import {join} from 'node:path';
import {load, root} from './setup.mjs';

const {takePictures} = await load('gui/testing/tutorials/take-pictures.ts');
await takePictures(join(root, 'gui/features/tutorials/content/pictures'), process.argv.slice(2));
process.exit();
