import {forgetPictures, type BlockPicture} from '../../lib/workspace/block-picture';
import {addClearTextCacheListener} from './text-cache';

addClearTextCacheListener(forgetPictures);

interface BlockPictureViewProps {
  picture: BlockPicture;
  className?: string;
  /** At most so wide; larger pictures shrink. */ room: number;
}

/** The size of blocks in lists, which grows a little with the window. */
export const pictureScale = (): number => 0.00005 * innerWidth + 0.48;

export function BlockPictureView({picture: {shape, width, height}, className = '', room}: BlockPictureViewProps) {
  const scale = Math.min(pictureScale(), room / width);
  return (
    <svg
      ref={element => element?.replaceChildren(shape.cloneNode(true))}
      className={`blocklyPicture ${className}`}
      viewBox={`0 0 ${width} ${height}`}
      width={Math.ceil(width * scale)}
      height={Math.ceil(height * scale)}
      aria-hidden
      focusable={false}
    />
  );
}
