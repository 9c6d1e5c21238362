/*
 * Assembles a player for one project: the virtual machine with its storage, audio, renderer and
 * cloud variables, and the elements around the stage. `setup` creates the machine and wires its
 * events, `appendTo` puts the still hidden stage into the page, `loadProject` loads the project
 * and reveals the stage, and `start` runs it. Size changes from the container, the control bar and
 * the project meet in `#layOut`, which fits the stage into the room and, after loading, resizes
 * the renderer.
 */
import {leaveKeysToInputMethod} from '../../common/composition';
import {EventEmitter, type Stop} from '../../common/event-emitter';
import {AudioEngine} from '../../platform/audio';
import {ScratchStorage} from '../../storage/scratch-storage';
import type {SecurityPolicy} from '../../vm/extensions/capabilities';
import {VM} from '../../vm/virtual-machine';
import {opcodeLabels} from '../monitors/labels';
import {createPauseEngine} from '../pause-engine';
import {prepareRenderer} from '../prepare-renderer';
import {listenToKeyboard} from '../project-keyboard';
import {StagePointer} from '../stage-pointer';
import {CloudVariables, type PlayerCloudProvider} from './cloud';
import {element} from './element';
import {waitForExtensions} from './extension-loads';
import {createMonitorLayer} from './monitor-layer';
import {createQuestionBox} from './question';
import {SpecialCloudVariables} from './special-cloud-variables';
import styles from './scaffolding.module.css';
import {fitStage, type ResizeMode} from './stage-size';
import {translate} from './texts';

/** A virtual machine that can be paused, as the page's scripts know it. */
export type PlayerVM = VM & {setPaused(paused: boolean): void; isPaused(): boolean};
/** Tells how many files are there. */
export type PlayerStorage = ScratchStorage & {onprogress?: (total: number, loaded: number) => void};

/** Plays one project in a page of its own. The properties are set before `setup`. */
export class Scaffolding {
  /**
   * The stage's own size, not its size on the screen. The project can change it, and `setup` then
   * copies the new size here.
   */
  width = 480;
  height = 360;
  resizeMode: ResizeMode = 'preserve-ratio';
  editableLists = false;
  /** Forgets the files of costumes and sounds once they are loaded. */
  usePackagedRuntime = false;

  /**
   * Unset until `setup` has run, so methods that reach for the machine, such as `setUsername` or
   * `loadProject`, must come after it.
   */
  vm!: PlayerVM;
  storage!: PlayerStorage;
  readonly #events = new EventEmitter();
  readonly #cloud = new CloudVariables();
  readonly #controls = {
    'top-left': element('div'),
    'top-right': element('div')
  };
  /**
   * Field initializers run in order: the bar needs `#controls`, and `#root` below needs the bar
   * and the layers.
   */
  readonly #bar = element('div', {className: `${styles.controls} sc-controls-bar`}, ...Object.values(this.#controls));
  readonly #layers = element('div', {className: `${styles.layers} sc-layers`});
  readonly #root = element('div', {className: `${styles.root} sc-root`}, this.#bar, this.#layers);
  /**
   * Layers that are laid out in stage units and then scaled to the size on the screen.
   */
  #scaled: HTMLElement[] = [];
  #pointer!: StagePointer;
  #username = '';
  #isLoaded = false;

  setup(): void {
    opcodeLabels.setTranslatorFunction(translate);
    const vm = new VM();
    const {runtime} = vm;
    const pause = createPauseEngine(vm);
    // `Object.assign` returns the same object, so `vm` in the rest of this method and `this.vm`
    // are one machine.
    this.vm = Object.assign(vm, {setPaused: pause.setPaused, isPaused: pause.isPaused});
    pause.onPauseChanged(paused => vm.emit('P4_PAUSE', paused));
    if (this.usePackagedRuntime) runtime.convertToPackagedRuntime();
    this.storage = new ScratchStorage();
    vm.attachStorage(this.storage);
    vm.attachAudioEngine(new AudioEngine());
    runtime.cloudOptions.limit = Infinity;
    vm.setCloudProvider(this.#cloud);
    this.setExtensionSecurityManager({});
    waitForExtensions(vm);
    prepareRenderer(vm, {
      width: this.width,
      height: this.height,
      highQualityPen: false,
      onHighQualityPenChange: () => {}
    });

    for (const event of ['PROJECT_RUN_START', 'PROJECT_RUN_STOP']) vm.on(event, () => this.#events.emit(event));
    runtime.on('ASSET_PROGRESS', (loaded, total) => {
      // The two numbers change places here: the runtime reports loaded before total, while
      // `onprogress` takes the total first. Reports with a total of 0 are dropped.
      if (total > 0) this.storage.onprogress?.(total, loaded);
    });
    runtime.on('STAGE_SIZE_CHANGED', (width, height) => {
      // The fields must hold the new size before the layout, which computes the scale from them.
      [this.width, this.height] = [width, height];
      this.#layOut();
    });

    const {canvas, overlayContainer} = vm.renderer!;
    canvas.classList.add('sc-canvas');
    // On Linux the browser's menu takes the release, and the button would stay down.
    canvas.addEventListener('contextmenu', event => event.preventDefault());
    const monitors = createMonitorLayer(vm, () => this.editableLists);
    const question = createQuestionBox(vm);
    monitors.classList.add(styles.scaled);
    question.classList.add(styles.questions);
    this.#scaled = [monitors];
    const picture = element('canvas', {className: styles['drag-picture']});
    this.#layers.append(canvas, overlayContainer, monitors, question, picture);
    this.#pointer = new StagePointer(vm, canvas, picture, () => ({
      useEditorDragStyle: false,
      isColorPicking: false,
      onLoupe: () => {},
      onColor: () => {}
    }));
    leaveKeysToInputMethod();
    listenToKeyboard(vm);
  }

  /**
   * Belongs before `loadProject`, which makes the layers visible again; called afterwards, it
   * would leave them hidden. Hiding by visibility keeps their layout, and the control bar, which
   * stands outside the layers, stays in view.
   */
  appendTo(container: HTMLElement): void {
    this.#layers.style.visibility = 'hidden';
    container.append(this.#root);
    new ResizeObserver(() => this.#layOut()).observe(this.#root);
    this.#layOut();
  }

  #layOut(): void {
    const {clientWidth, clientHeight} = this.#root;
    // Without a size, as before `appendTo`, there is nothing to fit; the resize observer calls
    // again once the root has one.
    if (!clientWidth || !clientHeight) return;
    // The bar takes its height from the room. Were it taller than the root, the height would be
    // negative, so it is kept at 1 or more.
    const room = {width: clientWidth, height: Math.max(1, clientHeight - this.#bar.offsetHeight)};
    if (this.resizeMode === 'dynamic-resize') {
      const {width, height} = this;
      // A changed size raises `STAGE_SIZE_CHANGED`, whose listener updates the fields and calls
      // this method again. That inner call finds the size settled and does the work, so the outer
      // one stops below.
      this.vm.setStageSize(room.width, room.height);
      // The change has come back here.
      if (width !== this.width || height !== this.height) return;
    }
    // With 'preserve-ratio', a 480 by 360 stage in a room of 960 by 760 gets the scale min(2,
    // 2.11) = 2 and shows at 960 by 720.
    const {width, height} = fitStage(this.resizeMode, room, this);
    Object.assign(this.#layers.style, {width: `${width}px`, height: `${height}px`});
    this.#bar.style.width = `${width}px`;
    this.#layers.style.setProperty('--stage-scale', String(width / this.width));
    // Monitors keep their positions in stage units and are stretched as a whole. Width and height
    // have their own factors, which differ when the stage does not keep its ratio.
    for (const layer of this.#scaled) {
      Object.assign(layer.style, {
        width: `${this.width}px`,
        height: `${this.height}px`,
        transform: `scale(${width / this.width}, ${height / this.height})`
      });
    }
    // A new size waits for the graphics card, which compiles its programs while the project loads.
    if (!this.#isLoaded) return;
    this.vm.renderer!.resize(width, height);
    this.vm.renderer!.draw();
    // Comes last, as the canvas has its new size only now.
    this.#pointer.measure();
  }

  /**
   * The machine learns the name at once, but the cloud variables get it when `loadProject`
   * connects them, so it should be set before that.
   */
  setUsername(username: string): void {
    this.#username = username;
    this.vm.postIOData('userData', {username});
  }

  /**
   * Mixes in 40% black: pure red, 255, 0, 0, becomes 153, 0, 0.
   */
  setAccentColor(color: string): void {
    // White stands on it.
    this.#root.style.setProperty('--project-accent', `color-mix(in srgb, ${color}, black 40%)`);
  }

  addCloudProvider(provider: PlayerCloudProvider): void {
    this.#cloud.add(provider);
  }

  addCloudProviderOverride(variable: string, provider: PlayerCloudProvider | null): void {
    this.#cloud.override(variable, provider);
  }

  addSpecialCloudBehaviors(options: {unsafe: boolean}): void {
    this.#cloud.special = new SpecialCloudVariables(options);
  }

  addControlButton({element: button, where}: {element: HTMLElement; where: 'top-left' | 'top-right'}): void {
    this.#controls[where].append(button);
    // A button can make the bar higher, which leaves less room for the stage.
    this.#layOut();
  }

  addEventListener(type: 'PROJECT_RUN_START' | 'PROJECT_RUN_STOP', listener: () => void): Stop {
    return this.#events.listen(type, listener);
  }

  /** Whoever packages a project answers for its extensions: what the policy does not say is allowed. */
  setExtensionSecurityManager(policy: Partial<SecurityPolicy>): void {
    const yes = (): boolean => true;
    // Builds the whole policy anew, so entries from an earlier call do not carry over. `setup`
    // calls this with an empty policy; a page's own policy must therefore be set after `setup`.
    this.vm.extensionManager.securityManager = {
      getSandboxMode: () => 'unsandboxed',
      canLoadExtensionFromProject: yes,
      rewriteExtensionURL: url => url,
      canFetch: yes,
      canOpenWindow: yes,
      canRedirect: yes,
      canRecordAudio: yes,
      canRecordVideo: yes,
      canReadClipboard: yes,
      canNotify: yes,
      canGeolocate: yes,
      canEmbed: yes,
      canDownload: yes,
      ...policy
    };
  }

  /**
   * The cloud variables are connected once the project is there. If loading fails, the promise
   * rejects before the lines below: the layers stay hidden and the renderer keeps its size.
   */
  async loadProject(bytes: Uint8Array | ArrayBuffer): Promise<void> {
    await this.vm.loadProject(bytes, {vnCanTrustProject: true});
    this.#cloud.connect(this.vm, this.#username);
    // Behind the launch screen stands the stage as the project was saved.
    this.#isLoaded = true;
    // Both the flag and the visibility come before the layout, which skips the renderer while
    // `#isLoaded` is false.
    this.#layers.style.visibility = '';
    this.#layOut();
  }

  start(): void {
    this.vm.start();
    this.greenFlag();
  }

  greenFlag(): void {
    this.vm.greenFlag();
  }

  stopAll(): void {
    this.vm.stopAll();
  }
}
