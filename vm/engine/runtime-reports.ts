import type {DrawableTarget} from '../../project/drawable-target';
import type {ChangeSource} from './runtime';
import {operations} from './runtime-operations';

/** What others report through the runtime. */
export const reportOperations = operations({
  emitProjectChanged(): void {
    this.emit('PROJECT_CHANGED', this.changeSource);
  },

  /** Runs work, in one turn, whose changes this source makes. */
  withChangeSource<T>(source: ChangeSource, work: () => T): T {
    const before = this.changeSource;
    this.changeSource = source;
    try {
      return work();
    } finally {
      this.changeSource = before;
    }
  },

  /** For an edit that has to wait before it changes anything: it does so by the function answered, as its own source. */
  keepChangeSource(): <T>(work: () => T) => T {
    const {changeSource} = this;
    return work => this.withChangeSource(changeSource, work);
  },

  emitCompileError(target: DrawableTarget, error: unknown): void {
    this.emit('COMPILE_ERROR', target, error);
  },

  emitBlockDragUpdate(isOutside: boolean): void {
    this.emit('BLOCK_DRAG_UPDATE', isOutside);
  },

  emitBlockEndDrag(blocks: any, topId: string): void {
    this.emit('BLOCK_DRAG_END', blocks, topId);
  },

  emitMicListening(listening: boolean): void {
    this.emit('MIC_LISTENING', listening);
  },

  fireTargetWasCreated(created: DrawableTarget, source?: DrawableTarget): void {
    this.emit('targetWasCreated', created, source);
  },

  fireTargetWasRemoved(removed: DrawableTarget): void {
    this.emit('targetWasRemoved', removed);
  },

  requestBlocksUpdate(): void {
    this.emit('BLOCKS_NEED_UPDATE');
  },

  requestToolboxExtensionsUpdate(): void {
    this.emit('TOOLBOX_EXTENSIONS_NEED_UPDATE');
  }
});
