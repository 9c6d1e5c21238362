import * as Blockly from 'blockly/core';

/** Names by which the editor and its tools know parts of the library that the base library calls otherwise. */
export function addOtherNames(): void {
  Object.defineProperty(Blockly.BlockSvg.prototype, 'svgPath_', {
    get(this: Blockly.BlockSvg) {
      return this.pathObject.svgPath;
    }
  });
  // Scroll bars are set by distances from the content's edge, by which callers mean the edge of what can be scrolled
  // to.
  const {getMetrics} = Blockly.MetricsManager.prototype;
  Blockly.MetricsManager.prototype.getMetrics = function () {
    const metrics = getMetrics.call(this);
    const {scrollLeft, scrollTop, scrollWidth, scrollHeight} = metrics;
    return {
      ...metrics,
      contentLeft: scrollLeft,
      contentTop: scrollTop,
      contentWidth: scrollWidth,
      contentHeight: scrollHeight
    };
  };
}
