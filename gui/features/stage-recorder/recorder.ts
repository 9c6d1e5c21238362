/*
 * Turns the stage into a video file and offers it for saving, while holding the state that its
 * subscribers show. A recording goes from the options through the microphone question, the wait
 * for the green flag and the delay, which may each be skipped, to the recording itself. What these
 * steps open puts its ending into one list; #reset runs that list and returns to the options. Once
 * a MediaRecorder runs, stop only asks it to finish, and its onstop then resets and keeps or drops
 * the chunks.
 */
import fixWebmDuration from 'fix-webm-duration';
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {Stop} from '../../../common/event-emitter';
import {safeDownloadFileName} from '../../../common/file-names';
import {Listeners} from '../../../common/listeners';
import type {VM} from '../../../vm/virtual-machine';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {captureStage, extensionOf, stopTracks, videoType} from './capture';

const messages = defineMessages({
  unsupported: {
    id: 'vn.mediaRecorder.errorUnsupportedFormat',
    defaultMessage: 'This browser cannot encode a supported video format.'
  },
  microphoneFailed: {id: 'vn.mediaRecorder.errorMicFailed', defaultMessage: 'Microphone access failed.'},
  noMicrophone: {
    id: 'vn.mediaRecorder.errorMicUnavailable',
    defaultMessage: 'Microphone access was unavailable. Recording will continue without it.'
  },
  noVideo: {
    id: 'vn.mediaRecorder.errorNoVideoTrack',
    defaultMessage: 'The stage could not provide a video track.'
  },
  failed: {id: 'vn.mediaRecorder.errorRecordingFailed', defaultMessage: 'Recording failed.'},
  notStarted: {id: 'vn.mediaRecorder.errorRecordingStart', defaultMessage: 'Recording could not start.'}
});

export interface RecorderState {
  /** "asking": for the microphone. */
  phase: 'options' | 'asking' | 'waiting' | 'delaying' | 'recording';
  /** Seconds, as all times here. */
  duration: number;
  delay: number;
  projectAudio: boolean;
  microphone: boolean;
  startOnFlag: boolean;
  stopOnStop: boolean;
  elapsed: number;
  bytes: number;
  countdown: number;
  /** The last one, until there is another: nobody learns whether the user has cancelled saving it. */
  video: File | null;
  /** For the user; a text comes from the browser. */
  error: MessageDescriptor | string | null;
}

/**
 * #reset restores just these. The user's options, the last video and an error are not among them
 * and outlive a recording.
 */
const idle = {phase: 'options', elapsed: 0, bytes: 0, countdown: 0} as const;
const TICK = 100;
const CHUNK = 1000;

/** Records the stage into a video file. */
export class StageRecorder {
  state: RecorderState = {
    ...idle,
    duration: 30,
    delay: 0,
    projectAudio: true,
    microphone: false,
    startOnFlag: true,
    stopOnStop: true,
    video: null,
    error: null
  };
  readonly #listeners = new Listeners();
  /** Ends what the recording needs: streams, timers, listeners. */
  #ends: Stop[] = [];
  /**
   * Set once it has started, until #reset. While it is there, stop must leave the reset to onstop,
   * which comes after the last chunk.
   */
  #recorder: MediaRecorder | null = null;
  /**
   * Read when the recorder has stopped: false drops the chunks. #record sets it to true, so a
   * recorder that ends without a call of stop still leaves a video.
   */
  #isWanted = true;
  #isDisposed = false;

  /** The title that the project has in the end names the file. */
  constructor(
    readonly vm: VM,
    readonly getTitle: () => string
  ) {}

  readonly subscribe = this.#listeners.subscribe;

  set(change: Partial<RecorderState>): void {
    this.state = {...this.state, ...change};
    this.#listeners.tell();
  }

  async start(): Promise<void> {
    if (this.state.phase !== 'options') return;
    const type = videoType();
    if (!type) return this.set({error: messages.unsupported});
    this.#isDisposed = false;
    this.set({...idle, error: null});
    let microphone: MediaStream | null = null;
    if (this.state.microphone) {
      this.set({phase: 'asking'});
      try {
        microphone = await navigator.mediaDevices.getUserMedia({audio: true});
      } catch (error) {
        const {name, message} = error as Error;
        const isMissing = ['NotAllowedError', 'NotFoundError'].includes(name);
        // A refused or absent microphone lets the recording go on without it; another failure ends
        // the start.
        if (!isMissing) return this.set({phase: 'options', error: message || messages.microphoneFailed});
        this.set({microphone: false, error: messages.noMicrophone});
      }
      // The question cannot be withdrawn, so dispose may have come while it was open. The state is
      // reset by then, and only the stream just granted is left to end.
      if (this.#isDisposed) return stopTracks(microphone);
    }
    this.#ends.push(() => stopTracks(microphone));
    const record = (): void => this.#afterDelay(() => this.#record(type, microphone));
    if (!this.state.startOnFlag) return record();
    this.set({phase: 'waiting'});
    const stopWaiting = this.vm.runtime.listen('PROJECT_START', () => {
      // One flag is enough: with the listener gone, another click during the delay does not begin
      // a second recording.
      stopWaiting();
      record();
    });
    this.#ends.push(stopWaiting);
  }

  /** Ends the recording, or what leads to it. */
  stop(isWanted: boolean): void {
    this.#isWanted = isWanted;
    // Its last data are still to come.
    if (this.#recorder) {
      if (this.#recorder.state !== 'inactive') this.#recorder.stop();
    } else if (this.state.phase !== 'asking') this.#reset();
  }

  /** Nothing is saved. */
  dispose(): void {
    this.#isDisposed = true;
    this.stop(false);
    // stop leaves the phase "asking" alone, so the state has to go back here.
    if (this.state.phase === 'asking') this.#reset();
  }

  #reset(change: Partial<RecorderState> = {}): void {
    for (const end of this.#ends.splice(0)) end();
    this.#recorder = null;
    this.set({...idle, ...change});
  }

  #afterDelay(record: () => void): void {
    // A moment on the clock, since ticks may come late. With a delay of 3 the countdown shows
    // about 3, 2.9, 2.8 and so on, and the first tick at or past the end records.
    const end = performance.now() + this.state.delay * 1000;
    const tick = (): void => {
      const countdown = Math.max(0, (end - performance.now()) / 1000);
      if (countdown > 0) return this.set({phase: 'delaying', countdown});
      clearInterval(timer);
      record();
    };
    const timer = setInterval(tick, TICK);
    this.#ends.push(() => clearInterval(timer));
    // The first look comes at once, so a delay of 0 records without showing "delaying". It has to
    // follow the line that sets timer, which tick clears.
    tick();
  }

  #record(type: string, microphone: MediaStream | null): void {
    try {
      const capture = captureStage(this.vm, {projectAudio: this.state.projectAudio, microphone});
      if (!capture) return this.#reset({error: messages.noVideo});
      // Listed before the MediaRecorder is made, so that an exception from there still ends the
      // capture through #reset.
      this.#ends.push(capture.end);
      this.#isWanted = true;
      const chunks: Blob[] = [];
      const recorder = new MediaRecorder(capture.stream, {mimeType: type});
      const start = performance.now();
      recorder.ondataavailable = ({data}) => {
        if (data.size === 0) return;
        chunks.push(data);
        this.set({bytes: this.state.bytes + data.size});
      };
      recorder.onerror = event => {
        // This outlasts the reset in onstop, because idle holds no error.
        this.set({error: (event as ErrorEvent).error?.message || messages.failed});
        this.stop(false);
      };
      // Lets the browser ask before the window closes, until the file has been offered or dropped:
      // the chunks are only in memory.
      const holdWindow = (event: Event): void => event.preventDefault();
      recorder.onstop = async () => {
        const length = performance.now() - start;
        this.#reset();
        try {
          if (this.#isWanted && chunks.length > 0) await this.#keep(new Blob(chunks, {type}), length);
        } finally {
          window.removeEventListener('beforeunload', holdWindow);
        }
      };
      recorder.start(CHUNK);
      window.addEventListener('beforeunload', holdWindow);
      this.#recorder = recorder;
      this.set({phase: 'recording', elapsed: 0});
      const {duration} = this.state;
      const timer = setInterval(() => {
        const elapsed = (performance.now() - start) / 1000;
        // Ticks rarely meet the end exactly: with a duration of 30, an elapsed time of 30.04 shows
        // as 30 and stops the recording.
        this.set({elapsed: Math.min(elapsed, duration)});
        if (elapsed >= duration) this.stop(true);
      }, TICK);
      this.#ends.push(() => clearInterval(timer));
      if (this.state.stopOnStop) this.#ends.push(this.#listenToStop());
    } catch (error) {
      this.#reset({error: (error as Error).message || messages.notStarted});
    }
  }

  /** The green flag stops the project too, before it starts it again; that ends no recording. */
  #listenToStop(): Stop {
    const {runtime} = this.vm;
    let isStarting = false;
    const ends = [
      runtime.points.greenFlag.instead(goOn => {
        isStarting = true;
        // An exception from goOn must not leave isStarting true, or later stops of the project
        // would no longer end the recording.
        try {
          goOn();
        } finally {
          isStarting = false;
        }
      }),
      runtime.listen('PROJECT_STOP_ALL', () => {
        if (!isStarting) this.stop(true);
      })
    ];
    return () => ends.forEach(end => end());
  }

  async #keep(video: Blob, length: number): Promise<void> {
    const {type} = video;
    const extension = extensionOf(type);
    // Browsers write such files without their length, and players then cannot seek in them.
    const whole = extension === 'webm' ? await fixWebmDuration(video, length, {logger: false}) : video;
    this.set({video: new File([whole], safeDownloadFileName(this.getTitle(), 'video', extension), {type})});
    this.save();
  }

  /** Offers the last video as a file. */
  save(): void {
    const {video} = this.state;
    if (video) saveBlobAs(video.name, video);
  }
}
