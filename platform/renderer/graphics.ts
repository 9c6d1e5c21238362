import {effectFunctions} from './effects';
import type {RenderStats} from './types';

/** Texels in a row of a record texture: whole records of two and of five texels. */
const ROW = 1280;
/** Four-cornered shapes that one upload and one draw call may hold. */
export const MOST_QUADS = 65_536;
/** Texture units. */
export const SPRITE_UNIT = 0,
  PICTURE_UNIT = 1,
  MARK_UNIT = 2;

/** What is drawn into: the canvas, or a texture through its framebuffer. Textures hold their top row first. */
export interface Surface {
  framebuffer: WebGLFramebuffer | null;
  width: number;
  height: number;
  /** Costumes show single pixels and no softened edges, as scripts see them. */
  isExact?: boolean;
  /** How far thin pen lines move, in units, to cover whole pixels. */
  shift?: readonly [right: number, up: number];
}
/** The part of the stage that a surface shows, in stage units. */
export interface View {
  left: number;
  right: number;
  bottom: number;
  top: number;
}
/** Each of the first three can also draw what the ones before it can, and takes longer for it. */
export type ProgramName = 'plain' | 'tinted' | 'warped' | 'pen';
type Places = Record<'view' | 'density' | 'shift' | 'isExact', WebGLUniformLocation | null>;
interface Program {
  handle: WebGLProgram;
  shaders: WebGLShader[];
  markUnit: number;
  /** Known once the program has been used. */
  places: Places | null;
  /** Where it was last directed. */
  target: Target | null;
}
interface Target {
  surface: Surface;
  view: View;
}

/*
 * Every shape is a quad without vertices of its own: the vertex shader reads what it needs from a texture of records,
 * by the number of the vertex. So thousands of different shapes are one plain draw call, which for small ones is many
 * times faster than instancing.
 */
const vertexHead = `#version 300 es
precision highp float;
precision highp int;
precision highp sampler2DArray;
uniform highp sampler2D records;
uniform vec4 view;
uniform vec2 density;`;

/**
 * Record of a sprite: its sides along width and height; top left corner, size in costume pixels (width negative: hard
 * pixels; height negative: smooth edges); rectangle in the picture's texture; look, with the texture's layer at its end.
 */
const spriteVertex = `${vertexHead}
uniform bool isExact;
flat out vec4 box;
flat out vec4 grain;
flat out vec3 edge;
flat out vec4 a;
flat out vec4 b;
flat out vec2 size;
out vec2 corner;
void main() {
  int quad = gl_VertexID >> 2;
  ivec2 at = ivec2((quad & 255) * 5, quad >> 8);
  vec4 sides = texelFetch(records, at, 0);
  vec4 place = texelFetch(records, at + ivec2(1, 0), 0);
  box = texelFetch(records, at + ivec2(2, 0), 0);
  a = texelFetch(records, at + ivec2(3, 0), 0);
  b = texelFetch(records, at + ivec2(4, 0), 0);
  size = abs(place.zw);
  vec2 pixels = vec2(length(sides.xy * density), length(sides.zw * density));
  corner = vec2(gl_VertexID & 1, (gl_VertexID >> 1) & 1);
  edge = vec3(0.0, 0.0, 1.0);
  if (place.w < 0.0 && !isExact) {
    edge = vec3(pixels, 0.5);
    corner += (corner - 0.5) / pixels;
  }
  vec2 hardness = isExact ? vec2(1e5) : place.z < 0.0 ? max(pixels / box.zw / b.x, 1.0) : vec2(1.0);
  grain = vec4(hardness, b.z, b.w);
  vec2 point = place.xy + corner.x * sides.xy + corner.y * sides.zw;
  gl_Position = vec4(point * view.xy + view.zw, 0.0, 1.0);
}`;

/**
 * Looks up a picture. Enlarged pixels keep hard edges, softened over one pixel of the surface; nothing is taken from
 * beyond the picture's own rectangle; edges of turned sprites fade over one pixel.
 */
const spriteFragmentHead = `#version 300 es
precision highp float;
precision highp sampler2DArray;
uniform sampler2DArray picture;
flat in vec4 box;
flat in vec4 grain;
flat in vec3 edge;
flat in vec4 a;
flat in vec4 b;
flat in vec2 size;
in vec2 corner;
out vec4 color;
vec4 look(vec2 p) {
  vec2 texel = p * box.zw;
  vec2 middle = floor(texel) + 0.5, off = texel - middle, flatPart = 0.5 - 0.5 / grain.xy;
  texel = middle + (off - clamp(off, -flatPart, flatPart)) * grain.xy;
  texel = box.xy + clamp(texel, vec2(0.5), box.zw - 0.5);
  return texture(picture, vec3(texel / vec2(textureSize(picture, 0).xy), grain.w));
}
float strength() {
  vec2 inside = min(corner, 1.0 - corner) * edge.xy + edge.z;
  return grain.z * clamp(min(inside.x, inside.y), 0.0, 1.0);
}`;

const plainFragment = `${spriteFragmentHead}
void main() {
  color = look(corner) * strength();
}`;

const tintedFragment = `${spriteFragmentHead}
${effectFunctions}
void main() {
  color = look(corner);
  if (color.a > 0.0) color.rgb = tint(color.rgb / color.a, a, b) * color.a;
  color *= strength();
}`;

const warpedFragment = tintedFragment.replace('look(corner)', 'look(warp(clamp(corner, 0.0, 1.0), size, a, b))');

/**
 * Record of a pen mark: both ends; diameter, colour as one number, opacity. A triangle has its third corner in place
 * of the last two and its opacity below -1 in place of the diameter.
 */
const penVertex = `${vertexHead}
uniform vec2 shift;
flat out vec4 ink;
flat out vec2 shape;
out vec2 along;
void main() {
  int quad = gl_VertexID >> 2;
  ivec2 at = ivec2((quad % ${ROW / 2}) * 2, quad / ${ROW / 2});
  vec4 ends = texelFetch(records, at, 0), style = texelFetch(records, at + ivec2(1, 0), 0);
  bool isTriangle = style.x < 0.0;
  float opacity = isTriangle ? -1.0 - style.x : style.z;
  int bytes = int(style.y);
  ink = vec4(vec3(bytes & 255, (bytes >> 8) & 255, bytes >> 16) / 255.0 * opacity, opacity);
  int corner = gl_VertexID & 3;
  if (isTriangle) {
    shape = vec2(0.0, -1.0);
    along = vec2(0.0);
    vec2 point = corner == 0 ? ends.xy : corner == 1 ? ends.zw : style.zw;
    gl_Position = vec4(point * view.xy + view.zw, 0.0, 1.0);
    return;
  }
  if (style.x == 1.0 || style.x == 3.0) ends += shift.xyxy;
  vec2 line = (ends.zw - ends.xy) * density;
  float size = length(line), radius = 0.5 * style.x * density.y, reach = radius + 0.5;
  vec2 ahead = size > 0.0 ? line / size : vec2(1.0, 0.0);
  shape = vec2(size, radius);
  along = vec2((corner & 1) == 0 ? -reach : size + reach, corner < 2 ? -reach : reach);
  vec2 point = ends.xy + (ahead * along.x + vec2(-ahead.y, ahead.x) * along.y) / density;
  gl_Position = vec4(point * view.xy + view.zw, 0.0, 1.0);
}`;

const penFragment = `#version 300 es
precision highp float;
flat in vec4 ink;
flat in vec2 shape;
in vec2 along;
out vec4 color;
void main() {
  color = ink;
  if (shape.y < 0.0) return;
  float distance = length(vec2(along.x - clamp(along.x, 0.0, shape.x), along.y));
  color *= clamp(0.5 + shape.y - distance, 0.0, 1.0) * min(2.0 * shape.y, 1.0);
}`;

export function openContext(canvas: HTMLCanvasElement | OffscreenCanvas): WebGL2RenderingContext | null {
  return canvas.getContext('webgl2', {
    alpha: false,
    antialias: false,
    depth: false,
    stencil: false,
    powerPreference: 'high-performance'
  }) as WebGL2RenderingContext | null;
}

/** The graphics card's side: programs, the two kinds of records, surfaces. Made anew when the context was lost. */
export class Graphics {
  readonly mostTexels: number;
  readonly #programs: Record<ProgramName, Program>;
  #target: Target | null = null;
  /** How many the index buffer has corners for. */
  #quads = 0;

  constructor(
    readonly gl: WebGL2RenderingContext,
    readonly stats: RenderStats
  ) {
    this.mostTexels = gl.getParameter(gl.MAX_TEXTURE_SIZE);
    this.#programs = {
      plain: this.#build(spriteVertex, plainFragment),
      tinted: this.#build(spriteVertex, tintedFragment),
      warped: this.#build(spriteVertex, warpedFragment),
      pen: this.#build(penVertex, penFragment)
    };
    gl.bindVertexArray(gl.createVertexArray());
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, gl.createBuffer());
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.pixelStorei(gl.UNPACK_COLORSPACE_CONVERSION_WEBGL, gl.NONE);
    // Each shape's corners agree, so the convention that costs least is free to choose.
    const provoking = gl.getExtension('WEBGL_provoking_vertex');
    provoking?.provokingVertexWEBGL(provoking.FIRST_VERTEX_CONVENTION_WEBGL);
  }

  /** Directs what is drawn from now on. */
  aim(surface: Surface, view: View): void {
    const {gl} = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, surface.framebuffer);
    gl.viewport(0, 0, surface.width, surface.height);
    this.#target = {surface, view};
  }

  #direct(program: Program, target: Target): void {
    const {gl} = this,
      {surface, view} = target,
      places = (program.places ??= this.#finish(program));
    const width = view.right - view.left,
      height = view.top - view.bottom;
    const up = surface.framebuffer ? -1 : 1;
    gl.uniform4f(
      places.view,
      2 / width,
      (up * 2) / height,
      -(view.left + view.right) / width,
      (-up * (view.bottom + view.top)) / height
    );
    gl.uniform2f(places.density, surface.width / width, surface.height / height);
    gl.uniform1i(places.isExact, surface.isExact ? 1 : 0);
    gl.uniform2f(places.shift, ...(surface.shift ?? [0, 0]));
    program.target = target;
  }

  clear({framebuffer}: Surface, red: number, green: number, blue: number, alpha: number): void {
    this.gl.bindFramebuffer(this.gl.FRAMEBUFFER, framebuffer);
    this.gl.clearColor(red, green, blue, alpha);
    this.gl.clear(this.gl.COLOR_BUFFER_BIT);
  }

  /** Only where the surface, which shows `view`, has the given part of the stage. */
  clearPart(surface: Surface, view: View, part: View, red: number, green: number, blue: number, alpha: number): void {
    const {gl} = this,
      columns = surface.width / (view.right - view.left),
      rows = surface.height / (view.top - view.bottom);
    const left = Math.round((part.left - view.left) * columns),
      right = Math.round((part.right - view.left) * columns);
    const top = Math.round((view.top - part.top) * rows),
      bottom = Math.round((view.top - part.bottom) * rows);
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(left, top, right - left, bottom - top);
    this.clear(surface, red, green, blue, alpha);
    gl.disable(gl.SCISSOR_TEST);
  }

  draw(name: ProgramName, first: number, count: number): void {
    const {gl} = this,
      program = this.#programs[name];
    if (first + count > this.#quads) {
      // Few at first, for a quick start.
      this.#quads = Math.min(MOST_QUADS, Math.max(1024, 2 * (first + count)));
      gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, quadIndices(this.#quads), gl.STATIC_DRAW);
    }
    gl.useProgram(program.handle);
    if (program.target !== this.#target) this.#direct(program, this.#target!);
    gl.drawElements(gl.TRIANGLES, count * 6, gl.UNSIGNED_INT, first * 24);
    this.stats.draws++;
  }

  /** A surface of its own; `texture` is an array of one layer, as every picture's. */
  createSurface(width: number, height: number): Surface & {texture: WebGLTexture} {
    const {gl} = this;
    const texture = this.createTexture(width, height, 1);
    const framebuffer = gl.createFramebuffer();
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    gl.framebufferTextureLayer(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, texture, 0, 0);
    const surface = {texture, framebuffer, width, height};
    this.clear(surface, 0, 0, 0, 0);
    return surface;
  }

  deleteSurface(surface: Surface & {texture: WebGLTexture}): void {
    this.gl.deleteFramebuffer(surface.framebuffer);
    this.gl.deleteTexture(surface.texture);
  }

  createTexture(width: number, height: number, layers: number): WebGLTexture {
    const {gl} = this;
    const texture = gl.createTexture();
    this.bindPicture(texture);
    gl.texStorage3D(gl.TEXTURE_2D_ARRAY, 1, gl.RGBA8, width, height, layers);
    for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T])
      gl.texParameteri(gl.TEXTURE_2D_ARRAY, side, gl.CLAMP_TO_EDGE);
    for (const use of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER])
      gl.texParameteri(gl.TEXTURE_2D_ARRAY, use, gl.LINEAR);
    return texture;
  }

  bindPicture(texture: WebGLTexture): void {
    this.gl.activeTexture(this.gl.TEXTURE0 + PICTURE_UNIT);
    this.gl.bindTexture(this.gl.TEXTURE_2D_ARRAY, texture);
  }

  /** The bytes of a part of the surface, its top row first, colours multiplied by their opacity. */
  read(surface: Surface, x: number, y: number, width: number, height: number, into: Uint8Array): void {
    const {gl} = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, surface.framebuffer);
    gl.readPixels(x, y, width, height, gl.RGBA, gl.UNSIGNED_BYTE, into);
    this.stats.readbacks++;
  }

  /** Only begins: whoever asks about a program waits until the graphics card has compiled it. */
  #build(vertex: string, fragment: string): Program {
    const {gl} = this,
      handle = gl.createProgram();
    const shaders = [
      [gl.VERTEX_SHADER, vertex],
      [gl.FRAGMENT_SHADER, fragment]
    ].map(([kind, source]) => {
      const shader = gl.createShader(kind as number)!;
      gl.shaderSource(shader, source as string);
      gl.compileShader(shader);
      gl.attachShader(handle, shader);
      return shader;
    });
    gl.linkProgram(handle);
    return {handle, shaders, markUnit: vertex === penVertex ? MARK_UNIT : SPRITE_UNIT, places: null, target: null};
  }

  /** Of the program in use. */
  #finish({handle, shaders, markUnit}: Program): Places {
    const {gl} = this,
      place = (name: string): WebGLUniformLocation | null => gl.getUniformLocation(handle, name);
    if (!gl.getProgramParameter(handle, gl.LINK_STATUS) && !gl.isContextLost()) {
      const reasons = [...shaders.map(shader => gl.getShaderInfoLog(shader)), gl.getProgramInfoLog(handle)];
      throw new Error(`The graphics card refused a program: ${reasons.filter(Boolean).join(' ')}`);
    }
    gl.uniform1i(place('records'), markUnit);
    gl.uniform1i(place('picture'), PICTURE_UNIT);
    return {view: place('view'), density: place('density'), shift: place('shift'), isExact: place('isExact')};
  }
}

/** Numbers for the vertex shader. Three textures take turns, so that no upload waits for a draw that still reads. */
export class Records {
  data: Float32Array;
  count = 0;
  readonly #textures: Array<{handle: WebGLTexture; rows: number}> = [];
  #turn = 0;

  constructor(
    readonly graphics: Graphics,
    readonly floats: number,
    readonly unit: number
  ) {
    this.data = new Float32Array(1024 * floats);
  }

  /** Where the next record begins in `data`. The caller writes it there, all of it, and has seen to `isFull`. */
  next(): number {
    const at = this.count++ * this.floats;
    if (at + this.floats > this.data.length) {
      const larger = new Float32Array(this.data.length * 2);
      larger.set(this.data);
      this.data = larger;
    }
    return at;
  }

  get isFull(): boolean {
    return this.count === MOST_QUADS;
  }

  upload(): void {
    const {gl, stats} = this.graphics;
    // Rows hold whole records only, in the graphics card's memory as in ours.
    const rows = Math.ceil((this.count * this.floats) / (ROW * 4));
    const texture = (this.#textures[this.#turn] ??= {handle: gl.createTexture(), rows: 0});
    this.#turn = (this.#turn + 1) % 3;
    gl.activeTexture(gl.TEXTURE0 + this.unit);
    gl.bindTexture(gl.TEXTURE_2D, texture.handle);
    if (texture.rows < rows) {
      texture.rows = 2 ** Math.ceil(Math.log2(rows));
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA32F, ROW, texture.rows, 0, gl.RGBA, gl.FLOAT, null);
      for (const use of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER])
        gl.texParameteri(gl.TEXTURE_2D, use, gl.NEAREST);
    }
    const needed = rows * ROW * 4;
    if (this.data.length < needed) {
      const whole = new Float32Array(needed);
      whole.set(this.data);
      this.data = whole;
    }
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, ROW, rows, gl.RGBA, gl.FLOAT, this.data);
    stats.uploads++;
  }
}

function quadIndices(quads: number): Uint32Array {
  const indices = new Uint32Array(quads * 6),
    corners = [0, 1, 2, 2, 1, 3];
  for (let quad = 0, at = 0; quad < quads; quad++) {
    for (let i = 0; i < 6; i++) indices[at++] = quad * 4 + corners[i];
  }
  return indices;
}
