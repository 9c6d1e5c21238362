/*
 * Parses an SVG text, takes size and offset from its view box, and loads the serialized drawing
 * into an image that draw paints onto the canvas. loadString is enough for size, viewOffset and
 * toString; draw needs loadSVG and throws until its image has loaded.
 */
import {loadSvgString} from './load-svg';
import {serializeSvgToString} from './serialize-svg';

/** Draws an SVG text onto a canvas. */
export class SVGRenderer {
  readonly canvas: HTMLCanvasElement;
  loaded = false;
  private readonly context: CanvasRenderingContext2D;
  private svg: SVGSVGElement | null = null;
  private image: HTMLImageElement | null = null;
  private measurements = {x: 0, y: 0, width: 0, height: 0};

  constructor(canvas?: HTMLCanvasElement) {
    this.canvas = canvas ?? document.createElement('canvas');
    this.context = this.canvas.getContext('2d')!;
  }

  get size(): [width: number, height: number] {
    return [this.measurements.width, this.measurements.height];
  }

  get viewOffset(): [x: number, y: number] {
    return [this.measurements.x, this.measurements.y];
  }

  loadString(svgText: string, fromScratch2 = false): void {
    // Reset before parsing, so that draw refuses the previous image even when the new text throws.
    this.loaded = false;
    this.svg = loadSvgString(svgText, fromScratch2);
    const [x, y, width, height] = this.svg
      .getAttribute('viewBox')!
      .trim()
      .split(/[\s,]+/)
      .map(Number);
    this.measurements = {x, y, width, height};
  }

  loadSVG(svgText: string, fromScratch2: boolean, whenLoaded: () => void): void {
    this.loadString(svgText, fromScratch2);
    // The image is reused: a second call replaces the handler and source of a load still under
    // way.
    const image = (this.image ??= new Image());
    image.onload = () => {
      this.loaded = true;
      whenLoaded();
    };
    image.src = `data:image/svg+xml;utf8,${encodeURIComponent(this.toString(true))}`;
  }

  toString(withFonts = false): string {
    return serializeSvgToString(this.svg!, withFonts);
  }

  draw(scale = 1): void {
    if (!this.loaded) throw new Error('SVG image has not finished loading');
    const ratio = Number.isFinite(scale) ? scale : 1;
    const {width, height} = this.measurements;
    // Setting the size also clears the canvas and its transform, and drops fractions: width 10.5
    // at scale 1 gives 10 pixels.
    this.canvas.width = width * ratio;
    this.canvas.height = height * ratio;
    const image = this.image!;
    if (!this.canvas.width || !this.canvas.height || !image.naturalWidth || !image.naturalHeight) return;
    this.context.clearRect(0, 0, this.canvas.width, this.canvas.height);
    this.context.setTransform(ratio, 0, 0, ratio, 0, 0);
    this.context.drawImage(image, 0, 0);
  }
}
