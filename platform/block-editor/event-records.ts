type Members = Record<string, any>;

const places = ['oldCoordinate', 'newCoordinate', 'oldCoordinate_', 'newCoordinate_'];

/**
 * The stored form of a change event as a block container takes it. So a target whose scripts are not shown follows a
 * change without a workspace and without this library's code.
 */
export function readEventRecord(record: Members): Members {
  const event = {...record};
  for (const name of places) if (typeof event[name] === 'string') event[name] = toPlace(event[name]);
  event.newContents_ ??= event.newContents;
  event.newCoordinate_ ??= event.newCoordinate;
  return event;
}

function toPlace(text: string): {x: number; y: number} {
  const [x, y] = text.split(',').map(Number);
  return {x: x || 0, y: y || 0};
}
