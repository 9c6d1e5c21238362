import type {Stop} from '../../../common/event-emitter';
import type {VM} from '../../../vm/virtual-machine';

interface Capture {
  stream: MediaStream;
  end: Stop;
}
interface Sounds {
  projectAudio: boolean;
  microphone: MediaStream | null;
}

/** A still stage would give no picture, and a recording without pictures is no file. */
const LONGEST_STILL = 1000;

/** The stage as a stream, with the sounds that are wanted. Null when the browser gives no picture. */
export function captureStage({runtime}: VM, {projectAudio, microphone}: Sounds): Capture | null {
  const ends: Stop[] = [];
  const end = (): void => {
    for (const stop of ends.splice(0)) stop();
  };
  try {
    const renderer = runtime.renderer!;
    // A video cannot change its size midway.
    ends.push(renderer.holdCanvasSize());
    const pictures = renderer.canvas.captureStream();
    ends.push(() => stopTracks(pictures));
    const [video] = pictures.getVideoTracks();
    if (!video) {
      end();
      return null;
    }
    const draw = (): void => {
      renderer.dirty = true;
      renderer.draw();
    };
    const timer = setInterval(draw, LONGEST_STILL);
    ends.push(() => clearInterval(timer));
    draw();

    const stream = new MediaStream([video]);
    const engine = projectAudio ? runtime.audioEngine : null;
    if (engine || microphone) {
      // Apart from the project's own context, which may stand still.
      const mixer = new AudioContext();
      ends.push(() => void mixer.close());
      const mix = mixer.createMediaStreamDestination();
      if (microphone) mixer.createMediaStreamSource(microphone).connect(mix);
      if (engine) {
        const {inputNode} = engine;
        const sound = engine.audioContext.createMediaStreamDestination();
        inputNode.connect(sound);
        ends.push(() => {
          stopTracks(sound.stream);
          try {
            inputNode.disconnect(sound);
          } catch {
            // The engine has ended before the recording and has cut this itself.
          }
        });
        mixer.createMediaStreamSource(sound.stream).connect(mix);
      }
      stream.addTrack(mix.stream.getAudioTracks()[0]);
    }
    return {stream, end};
  } catch (error) {
    end();
    throw error;
  }
}

export function stopTracks(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

const types = ['video/webm; codecs=vp9', 'video/webm', 'video/mp4'];

/** Undefined where the browser writes no videos. */
export const videoType = (): string | undefined => types.find(type => globalThis.MediaRecorder?.isTypeSupported(type));

export const extensionOf = (type: string | undefined): string => (type?.startsWith('video/mp4') ? 'mp4' : 'webm');

export const canRecord = (): boolean =>
  videoType() !== undefined && 'captureStream' in (globalThis.HTMLCanvasElement?.prototype ?? {});
