export type ResizeMode = 'preserve-ratio' | 'stretch' | 'dynamic-resize';
interface Size {
  width: number;
  height: number;
}

/** How large the stage shows in the room that the window leaves. */
export function fitStage(mode: ResizeMode, room: Size, stage: Size): Size {
  if (mode !== 'preserve-ratio') return room;
  const scale = Math.min(room.width / stage.width, room.height / stage.height);
  return {width: stage.width * scale, height: stage.height * scale};
}
