import * as Blockly from 'blockly/core';
import {svg} from './fields/panel';
import {editorOptions} from './media';
import {blockStyle, colours, type BlockStyle} from './styles';

const paths = Blockly.utils.svgPaths;
const zelos = Blockly.zelos;

/** Sizes that the base renderer does not have. Both may be changed while blocks are shown. */
export class Constants extends zelos.ConstantProvider {
  DEFINE_HAT_CORNER_RADIUS = 20;

  constructor() {
    super();
    // The round and pointed ends of a reporter grow with its content.
    this.MAX_DYNAMIC_CONNECTION_SHAPE_WIDTH = 1e4;
    this.readLooks();
  }

  /** Takes the colours and pictures in use. */
  readLooks(): void {
    this.FIELD_BORDER_RECT_COLOUR = colours.textField;
    this.FIELD_DROPDOWN_SVG_ARROW_DATAURI = `${editorOptions.media}dropdown-arrow.svg`;
    this.INSERTION_MARKER_COLOUR = colours.insertionMarker;
    this.INSERTION_MARKER_OPACITY = colours.insertionMarkerOpacity;
  }

  /** A cat's head between two ears, where hat blocks otherwise have a curve. */
  override makeStartHat(): Blockly.blockRendering.StartHat {
    if (!editorOptions.catBlocks) return super.makeStartHat();
    const path = 'c2,-10 3,-18 8,-30 q2,-4 6,-1 l16,13 q18,-3 36,0 l16,-13 q4,-3 6,1 c5,12 6,20 8,30';
    return {height: 31, width: 96, path};
  }

  /** An input looks like what fits into it, whatever the shape of its own block. */
  override shapeFor(connection: Blockly.RenderedConnection): any {
    if (connection.type !== Blockly.ConnectionType.INPUT_VALUE) return super.shapeFor(connection);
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

class Info extends zelos.RenderInfo {
  protected override populateTopRow_(): void {
    super.populateTopRow_();
    if (this.block_.hat === 'bowler') this.topRow.minHeight = (this.constants_ as Constants).DEFINE_HAT_CORNER_RADIUS;
  }
}

class Drawer extends zelos.Drawer {
  override draw(): void {
    super.draw();
    const shapes = shapesOf(this.block_);
    const root = this.block_.getSvgRoot();
    if (root.getAttribute('data-shapes') !== shapes) root.setAttribute('data-shapes', shapes);
    if (editorOptions.catBlocks && this.block_.hat === 'cap' && !root.querySelector(':scope > .blocklyCatFace'))
      root.append(catFace());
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
  fontStyle: {family: '"Helvetica Neue", Helvetica, Arial, sans-serif', weight: '500', size: 12}
});
