import * as Blockly from 'blockly/core';
import {svg} from './fields/panel';
import {editorOptions} from './media';
import {blockFont, shape} from './shape';
import {blockStyle, colours, type BlockStyle} from './styles';

const paths = Blockly.utils.svgPaths;
const zelos = Blockly.zelos;

const usual = new zelos.ConstantProvider();
/** What grows and shrinks with the space around texts and inputs. */
const padded = [
  'SMALL_PADDING',
  'MEDIUM_PADDING',
  'MEDIUM_LARGE_PADDING',
  'LARGE_PADDING',
  'MIN_BLOCK_HEIGHT',
  'EMPTY_STATEMENT_INPUT_HEIGHT',
  'TOP_ROW_MIN_HEIGHT',
  'BOTTOM_ROW_MIN_HEIGHT',
  'TOP_ROW_PRECEDES_STATEMENT_MIN_HEIGHT',
  'BOTTOM_ROW_AFTER_STATEMENT_MIN_HEIGHT',
  'STATEMENT_INPUT_SPACER_MIN_WIDTH',
  'EMPTY_INLINE_INPUT_PADDING',
  'EMPTY_INLINE_INPUT_HEIGHT',
  'DUMMY_INPUT_MIN_HEIGHT',
  'DUMMY_INPUT_SHADOW_MIN_HEIGHT',
  'NOTCH_WIDTH',
  'NOTCH_HEIGHT',
  'FIELD_BORDER_RECT_X_PADDING',
  'FIELD_BORDER_RECT_Y_PADDING',
  'FIELD_DROPDOWN_SVG_ARROW_PADDING',
  'FIELD_COLOUR_DEFAULT_WIDTH',
  'FIELD_COLOUR_DEFAULT_HEIGHT'
] as const;

/** Of each font, at its usual size. */
const letters = new Map<string, {height: number; baseline: number}>();

/** Sizes that the base renderer does not have. Both may be changed while blocks are shown. */
export class Constants extends zelos.ConstantProvider {
  DEFINE_HAT_CORNER_RADIUS = 20;

  constructor() {
    super();
    // The round and pointed ends of a reporter grow with its content.
    this.MAX_DYNAMIC_CONNECTION_SHAPE_WIDTH = 1e4;
    this.readLooks();
    this.readShape();
  }

  /** Takes the sizes in use. They hold from the next `init` on. */
  readShape(): void {
    const {padding, corners} = shape;
    for (const name of padded) this[name] = usual[name] * padding;
    this.STATEMENT_BOTTOM_SPACER = -this.NOTCH_HEIGHT;
    this.CORNER_RADIUS = usual.CORNER_RADIUS * corners;
    this.FIELD_BORDER_RECT_RADIUS = this.CORNER_RADIUS;
    for (const inner of [0, 2, 3]) {
      this.SHAPE_IN_SHAPE_PADDING[1][inner] = usual.SHAPE_IN_SHAPE_PADDING[1][inner] * padding;
    }
    this.setFontConstants_();
  }

  /** Letters are measured once: the page is laid out for that. */
  override setFontConstants_(): void {
    const {size, weight, family} = blockFont();
    const {height, baseline} =
      letters.get(family) ?? Blockly.utils.dom.measureFontMetrics('Hg', `${size / shape.text}pt`, weight, family);
    letters.set(family, {height, baseline});
    this.FIELD_TEXT_FONTSIZE = size;
    this.FIELD_TEXT_FONTWEIGHT = weight;
    this.FIELD_TEXT_FONTFAMILY = family;
    this.FIELD_TEXT_HEIGHT = height * shape.text;
    this.FIELD_TEXT_BASELINE = baseline * shape.text;
    this.FIELD_BORDER_RECT_HEIGHT = this.FIELD_TEXT_HEIGHT + this.FIELD_BORDER_RECT_Y_PADDING * 2;
    this.FIELD_DROPDOWN_BORDER_RECT_HEIGHT = this.FIELD_BORDER_RECT_HEIGHT;
  }

  /** Takes the colours and pictures in use. */
  readLooks(): void {
    this.FIELD_BORDER_RECT_COLOUR = colours.textField;
    this.FIELD_DROPDOWN_SVG_ARROW_DATAURI = `${editorOptions.media}dropdown-arrow.svg`;
    this.INSERTION_MARKER_COLOUR = colours.insertionMarker;
    this.INSERTION_MARKER_OPACITY = colours.insertionMarkerOpacity;
  }

  /** A flat notch still takes its place: blocks keep their height. */
  override makeNotch(): Blockly.blockRendering.Notch {
    const height = this.NOTCH_HEIGHT;
    this.NOTCH_HEIGHT = height * shape.notch;
    const notch = super.makeNotch();
    this.NOTCH_HEIGHT = height;
    return {...notch, height};
  }

  /** A cat's head between two ears, where hat blocks otherwise have a curve. */
  override makeStartHat(): Blockly.blockRendering.StartHat {
    if (!hasCats()) return super.makeStartHat();
    const path = 'c2,-10 3,-18 8,-30 q2,-4 6,-1 l16,13 q18,-3 36,0 l16,-13 q4,-3 6,1 c5,12 6,20 8,30';
    return {height: 31, width: 96, path};
  }

  /** An input looks like what fits into it, whatever the shape of its own block. */
  override shapeFor(connection: Blockly.RenderedConnection): any {
    if (connection.type !== Blockly.ConnectionType.INPUT_VALUE) {
      return shape.squares.has(connection.getSourceBlock().type) ? this.SQUARED : super.shapeFor(connection);
    }
    if (connection.targetConnection) return super.shapeFor(connection.targetConnection);
    return connection.getCheck()?.includes('Boolean') ? this.HEXAGONAL : this.ROUNDED;
  }

  override getBlockStyle(name: string | null): BlockStyle {
    return blockStyle(name);
  }

  override getBlockStyleForColour(colour: string): {name: string; style: BlockStyle} {
    return {name: colour, style: blockStyle(colour)};
  }

  /** Everything about looks stands in one style sheet, css.ts. */
  override getCSS_(): string[] {
    return [];
  }
}

const hasCats = (): boolean => editorOptions.catBlocks || shape.hasCats;

class Info extends zelos.RenderInfo {
  protected override populateTopRow_(): void {
    super.populateTopRow_();
    if (this.block_.hat === 'bowler') this.topRow.minHeight = (this.constants_ as Constants).DEFINE_HAT_CORNER_RADIUS;
  }

  /** The base renderer takes it that the last row is as high as its corners. */
  override getSpacerRowHeight_(before: Blockly.blockRendering.Row, after: Blockly.blockRendering.Row): number {
    const height = super.getSpacerRowHeight_(before, after);
    if (after !== this.bottomRow || before === this.topRow || this.outputConnection) return height;
    const {CORNER_RADIUS, BOTTOM_ROW_MIN_HEIGHT} = this.constants_;
    return height - Math.max(0, BOTTOM_ROW_MIN_HEIGHT - CORNER_RADIUS);
  }
}

class Drawer extends zelos.Drawer {
  override draw(): void {
    super.draw();
    const shapes = shapesOf(this.block_);
    const root = this.block_.getSvgRoot();
    if (root.getAttribute('data-shapes') !== shapes) root.setAttribute('data-shapes', shapes);
    const face = root.querySelector(':scope > .blocklyCatFace');
    if (!hasCats()) face?.remove();
    else if (this.block_.hat === 'cap' && !face) root.append(catFace());
  }

  protected override updateConnectionHighlights(): void {
    for (const {elements} of this.info_.rows) {
      for (const element of elements) {
        const connection = element as Blockly.blockRendering.Connection;
        if (!connection.highlighted) continue;
        this.drawConnectionHighlightPath(connection)?.classList.add('blocklyHighlightedConnectionPathVisible');
      }
    }
  }

  protected override drawTop_(): void {
    if (this.block_.hat !== 'bowler') return super.drawTop_();
    const radius = (this.constants_ as Constants).DEFINE_HAT_CORNER_RADIUS;
    const {xPos, width, height} = this.info_.topRow;
    this.positionPreviousConnection_();
    this.outlinePath_ +=
      paths.moveBy(xPos, this.info_.startY + radius) +
      paths.arc('a', '0 0,1', radius, paths.point(radius, -radius)) +
      paths.lineOnAxis('H', xPos + width - radius) +
      paths.arc('a', '0 0,1', radius, paths.point(radius, radius)) +
      paths.lineOnAxis('v', Math.max(0, height - radius));
  }

  /** The signature in a definition is a reporter by its connections and looks like a stacked block. */
  protected override drawFlatTop_(): void {
    if (!isSignature(this.block_)) return super.drawFlatTop_();
    const constants = this.constants_ as Constants;
    this.positionPreviousConnection_();
    this.outlinePath_ +=
      paths.moveBy(this.info_.topRow.xPos, this.info_.startY) +
      paths.lineOnAxis('h', constants.NOTCH_OFFSET_LEFT - constants.CORNER_RADIUS) +
      notch(constants).pathLeft +
      paths.lineOnAxis('H', this.info_.topRow.xPos + this.info_.topRow.width);
  }

  protected override drawFlatBottom_(): void {
    if (!isSignature(this.block_)) return super.drawFlatBottom_();
    const constants = this.constants_ as Constants;
    const row = this.info_.bottomRow;
    this.positionNextConnection_();
    this.outlinePath_ +=
      paths.lineOnAxis('V', row.baseline) +
      paths.lineOnAxis('H', row.xPos + constants.NOTCH_OFFSET_LEFT - constants.CORNER_RADIUS + constants.NOTCH_WIDTH) +
      notch(constants).pathRight +
      paths.lineOnAxis('H', row.xPos);
  }
}

function catFace(): SVGElement {
  return svg(
    'g',
    {class: 'blocklyCatFace', transform: 'translate(48,24)'},
    svg('circle', {cx: -17, r: 3.5}),
    svg('circle', {cx: 17, r: 3.5}),
    svg('path', {d: 'M-7,3 q3.5,4 7,0 q3.5,4 7,0'})
  );
}

class PathObject extends zelos.PathObject {
  /** A text has the colour that its own block sets, not one around it. */
  override applyColour(block: Blockly.BlockSvg): void {
    super.applyColour(block);
    const {style} = this.svgRoot;
    const colour = colours.hasOutlineText ? this.style.colourTertiary : '';
    if (colour !== style.getPropertyValue('--blocks-text')) style.setProperty('--blocks-text', colour);
  }

  /** No block is marked as selected. */
  override updateSelected(enable: boolean): void {
    this.setClass_('blocklySelected', enable);
  }
}

class Renderer extends zelos.Renderer {
  protected override makeConstants_(): Constants {
    return new Constants();
  }
  protected override makeRenderInfo_(block: Blockly.BlockSvg): Info {
    return new Info(this, block);
  }
  protected override makeDrawer_(block: Blockly.BlockSvg, info: Blockly.blockRendering.RenderInfo): Drawer {
    return new Drawer(block, info as Info);
  }
  /** The preview of a stacked block shows enough; an empty input lights up. */
  override shouldHighlightConnection({type}: Blockly.RenderedConnection): boolean {
    return type === Blockly.ConnectionType.INPUT_VALUE;
  }
  override makePathObject(root: SVGElement, style: BlockStyle): PathObject {
    return new PathObject(root, style, this.getConstants());
  }
}

function isSignature(block: Blockly.BlockSvg): boolean {
  return block.type === 'procedures_prototype' || block.type === 'procedures_declaration';
}

function notch(constants: Blockly.zelos.ConstantProvider): Blockly.blockRendering.Notch {
  return constants.NOTCH as Blockly.blockRendering.Notch;
}

/** How pictures and style sheets recognise a block: "hat", "c-block c-1 hat", "reporter round" and the like. */
function shapesOf(block: Blockly.BlockSvg): string {
  if (block.outputConnection) return `reporter ${['', 'boolean', 'round'][block.getOutputShape() ?? 2] || 'square'}`;
  const branches = block.type === 'procedures_definition' ? 1 : block.statementInputCount;
  const shape = branches ? `c-block c-${branches}` : 'stack';
  if (!block.hat) return shape;
  return branches ? `${shape} hat` : 'hat';
}

Blockly.blockRendering.register('scratch', Renderer);
export const theme = Blockly.Theme.defineTheme('scratch', {
  name: 'scratch',
  fontStyle: blockFont()
});
