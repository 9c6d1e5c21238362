/**
 * Source text: runs an interpreted block function from a compiled script. The script is suspended while the function
 * waits, and goes on with its value. With `branchInfo` the value is the number of the branch to run next.
 */
export const executeInCompatibilityLayer = `
const isPromise = value => typeof value === "object" && value !== null && typeof value.then === "function";
const waitPromise = function* (promise) {
  const {thread, log} = globalState;
  const {acquisition} = thread;
  let settled;
  const goOn = value => {
    // By now the thread may have been stopped, or run another script.
    if (thread.acquisition !== acquisition || thread.status === 4) return;
    settled = value;
    thread.status = 0;
  };
  thread.status = 1;
  promise.then(goOn, error => {
    log.warn("Promise rejected in compiled script:", error);
    goOn(String(error));
  });
  yield;
  return settled;
};
const executeInCompatibilityLayer = function* (inputs, blockFunction, isWarp, useFlags, blockId, branchInfo, target) {
  const {thread, blockUtility} = globalState;
  const stackFrame = branchInfo ? branchInfo.stackFrame : {};
  for (;;) {
    blockUtility.init(thread, blockId, stackFrame);
    blockUtility.targetOverride = target || null;
    let value = blockFunction(inputs, blockUtility);
    const branch = blockUtility._startedBranch;
    const waits = isPromise(value);
    if (waits) {
      value = yield* waitPromise(value);
    } else if (thread.status === 1 || thread.status === 4) {
      yield;
      value = "";
    } else if (thread.status !== 0) {
      const isTick = thread.status === 3;
      if (!isTick) thread.status = 0;
      if (isTick || !isWarp || stackFrame.startedThreads || stackFrame.duration > 0 || isStuck()) yield;
      continue;
    }
    if (useFlags) globalState.hasResumedFromPromise = waits;
    if (!branchInfo) return value;
    const chooses = value === undefined && branch !== null;
    branchInfo.isLoop = chooses ? branch[1] : branchInfo.defaultIsLoop;
    return chooses ? branch[0] : value;
  }
}`;

/** Source text: what a block with branches keeps while it runs. */
export const createBranchInfo = `
const createBranchInfo = defaultIsLoop => ({defaultIsLoop, isLoop: false, branch: 0, stackFrame: {}})`;
