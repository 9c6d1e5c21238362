/*
 * Describes the addon for HD uploads, with its notice and its one setting. The script reads that
 * setting by the id `fitting` for each file and passes the chosen value on to `toDrawing`, so
 * neither the ids nor the values can be renamed here alone.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'HD image uploads',
  description:
    'Adds a new button above the "upload costume" button that automatically converts uploaded bitmap images into SVG (vector) images to avoid losing quality.',
  tags: ['beta'],
  info: [
    {
      id: 'notSuitableEdit',
      type: 'notice',
      text: 'Avoid using the HD upload button if you plan to edit the image after uploading.'
    }
  ],
  settings: [
    {
      id: 'fitting',
      name: 'Image sizing',
      type: 'select',
      default: 'fit',
      potentialValues: [
        {id: 'full', name: 'Original size'},
        {id: 'fill', name: 'Stretch to fill canvas'},
        {id: 'fit', name: 'Shrink to fit canvas'}
      ],
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
