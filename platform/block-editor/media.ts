/** What every workspace of the page shares: the folder of the block pictures, and whether blocks wear a cat's face. */
export const editorOptions = {media: 'static/blocks-media/default/', catBlocks: false};
