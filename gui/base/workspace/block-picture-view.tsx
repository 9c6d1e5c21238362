/*
 * Shows a drawn block as an SVG scaled to the window. Loading the module also ties the picture
 * cache to the text cache, so that pictures with outdated texts are dropped.
 */
import {useLayoutEffect, useRef} from 'react';
import {forgetPictures, type BlockPicture} from './block-picture';
import {addClearTextCacheListener} from './text-cache';

addClearTextCacheListener(forgetPictures);

interface BlockPictureViewProps {
  picture: BlockPicture;
  className?: string;
}

/** The size of blocks in lists, which grows a little with the window. */
const pictureScale = (): number => 0.00005 * innerWidth + 0.48;

export function BlockPictureView({picture: {shape, width, height}, className = ''}: BlockPictureViewProps) {
  const view = useRef<SVGSVGElement>(null);
  // Read on rendering only: 0.54 for a window 1200 pixels wide.
  const scale = pictureScale();
  // A node has only one parent, so inserting the shared shape itself would take it out of any
  // other view.
  useLayoutEffect(() => view.current!.replaceChildren(shape.cloneNode(true)), [shape]);
  return (
    <svg
      ref={view}
      className={`blocklyPicture ${className}`}
      viewBox={`0 0 ${width} ${height}`}
      width={Math.ceil(width * scale)}
      height={Math.ceil(height * scale)}
      aria-hidden
      focusable={false}
    />
  );
}
