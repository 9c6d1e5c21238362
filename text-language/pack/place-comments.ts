import type {TargetBuild} from './project-build';

const GAP = 50;

/** Comments that were typed outside of the scripts stand to the left of these, below those that stand there already. */
export function placeComments({target, looseComments}: TargetBuild): void {
  if (!looseComments.length) return;
  const comments = looseComments.map(id => target.comments[id]);
  const [{width}] = comments;
  let x = 0;
  for (const block of Object.values(target.blocks)) {
    x = Math.min(x, (Array.isArray(block) ? block[3] : block.topLevel && block.x) || 0);
  }
  x -= width + GAP;
  let y = 0;
  for (const other of Object.values(target.comments)) {
    const isThere = other.blockId === null && other.x !== null && other.x < x + width && other.x + other.width > x;
    if (isThere && !comments.includes(other)) y = Math.max(y, other.y! + other.height + GAP);
  }
  for (const comment of comments) {
    Object.assign(comment, {x, y});
    y += comment.height + GAP;
  }
}
