type Stage = 'file-selected' | 'file-read' | 'restore-point' | 'vm-load' | 'git-import' | 'overlay-closed';

/** How long opening a file took, stage by stage, from its choice on. The page keeps the last times for whoever asks. */
export function startLoadTiming() {
  const start = performance.now();
  const stages: Partial<Record<Stage, number>> = {};
  let total = 0;
  return {
    reach(stage: Stage): void {
      performance.mark(`vn:load:${stage}`);
      total = stages[stage] = Math.round((performance.now() - start) * 10) / 10;
    },
    report(): void {
      Object.assign(window, {__vnLastProjectLoad: {stages, total}});
      console.log('[vn:load] local project load, ms cumulative from file selection', stages);
    }
  };
}
