/*
 * Draws the pixels around the pointer on a canvas three times their size, with a mark in the
 * middle and a ring in the picked colour. Drawing happens in a layout effect, before the browser
 * paints, while a CSS transform centres the canvas on the pointer.
 */
import {useLayoutEffect, useRef} from 'react';
import type {ColorInfo} from '../../../player/stage-pointer';
import styles from './stage.module.css';

const ZOOM = 3;

/** What lies around the pointer, enlarged, in a ring of the colour that a release would take. */
export function ColorLoupe({colorInfo}: {colorInfo: ColorInfo}) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const {x, y, width, height, data, color} = colorInfo;
  useLayoutEffect(() => {
    const context = canvas.current!.getContext('2d')!;
    const paint = `rgba(${color.r}, ${color.g}, ${color.b}, ${color.a / 255})`;
    // `putImageData` ignores the transform, so the pixels take a detour over a second canvas that
    // `drawImage` can enlarge.
    const picture = new OffscreenCanvas(width, height);
    picture.getContext('2d')!.putImageData(new ImageData(data as ImageDataArray, width, height), 0, 0);
    // Replaces the former transform; `scale` would multiply with each run.
    context.setTransform(ZOOM, 0, 0, ZOOM, 0, 0);
    context.imageSmoothingEnabled = false;
    context.clearRect(0, 0, width, height);
    context.drawImage(picture, 0, 0);
    // One pixel after enlarging: 3 × 1/3.
    context.lineWidth = 1 / ZOOM;
    context.strokeStyle = 'black';
    context.fillStyle = paint;
    context.fillRect(width / 2 - 1, height / 2 - 1, 2, 2);
    context.strokeRect(width / 2 - 1, height / 2 - 1, 2, 2);
    context.lineWidth = 5;
    context.strokeStyle = paint;
    context.beginPath();
    context.arc(width / 2, height / 2, width / 2, 0, 2 * Math.PI);
    context.stroke();
  }, [width, height, data, color]);
  return (
    <canvas
      ref={canvas}
      className={styles.loupe}
      width={ZOOM * width}
      height={ZOOM * height}
      style={{transform: `translate(${x - (ZOOM * width) / 2}px, ${y - (ZOOM * height) / 2}px)`}}
    />
  );
}
