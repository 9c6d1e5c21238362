/*
 * Builds the editor's whole stylesheet as one string and keeps it in a single style element in the
 * document head. The exported function finds or creates that element, asks the template below for
 * the text, fills in the media path and replaces the element's content. Colours stay as custom
 * properties in the rules, so a changed variable takes effect without another call. Fonts and the
 * size of palette labels are written into the text as numbers and names, so a change to those
 * shows only after the styles are injected again. The element belongs to the document, so editors
 * on one page share it.
 */
import {blockFont, shape} from './shape';

/** The looks of everything that the library shows. Colours are the variables that styles.ts writes. */
export function injectStyles(hasCss: boolean, media: string): void {
  // Returns before the document is touched, so a page that brings its own styles gets no element
  // from here. A sheet that an earlier call has put in place is neither removed nor emptied.
  if (!hasCss) return;
  // The lookup by id makes repeated calls harmless: the second one gets the element of the first
  // instead of adding another copy of the rules. Both sides of the operator give the element
  // itself, because appendChild returns what it has appended. The id in the lookup and the id
  // given to the new element must stay the same. If only one of them were changed, each call would
  // append one more sheet, and rules from older calls would go on applying wherever the newer ones
  // do not override them.
  const sheet =
    document.getElementById('block-editor-styles') ??
    document.head.appendChild(Object.assign(document.createElement('style'), {id: 'block-editor-styles'}));
  // The text is replaced as a whole, so nothing of an earlier font or media path survives, and
  // with several editors on a page the last call decides for all of them. The rules write a slash
  // after the placeholder, which is why one trailing slash is taken off the path: both
  // "static/media" and "static/media/" lead to "static/media/delete-icon.svg". Only one slash is
  // dropped, so "media//" would still give a double one. The rules sit in the document and not in
  // a file of their own, so a relative path is resolved against the base address of the page.
  sheet.textContent = styles().replaceAll('<media>', media.replace(/\/$/, ''));
}

/**
 * The default parameter is evaluated on each call, so the font is current whenever the sheet is
 * rewritten. Order matters between rules of equal weight: the one that removes the shadow for
 * boolean inputs must follow the one that gives it to text inputs. A closed palette changes
 * visibility together with its position, so it stays visible while sliding out and then takes no
 * clicks or focus. Menu height is clamped: room of 180px gives 180px, 40px gives 100px, 500px
 * gives 300px. Black note keys are 20px wide with margins of -10px on both sides, so they take no
 * room between white ones.
 */
const styles = (font = blockFont().family): string => `
.injectionDiv { font-family: ${font}; user-select: none; }
/* What is pressed has the focus, but a ring around the whole area tells nobody anything. */
.injectionDiv :is(.blocklySvg, .blocklyWorkspace, .blocklyFlyout, .blocklyToolboxDiv, .blocklyBlockCanvas):focus,
.injectionDiv :is(.blocklyDraggable, .blocklyPath, .blocklyField):focus { outline: none; }
/* Texts for those who use no mouse, and the ring that shows them where they are */
.blocklyOutline { position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%); }
.blocklyOutlineRing { pointer-events: none; }
.blocklyOutlineRing > rect { fill: none; stroke: var(--blocks-workspace); stroke-width: 8; }
.blocklyOutlineRing > rect:last-child { stroke: var(--accent-text, #176c6f); stroke-width: 4; }
.blocklySvg { background-color: var(--blocks-workspace); }
.blocklyMainBackground { stroke: none; }
.injectionDiv .blocklyText, .injectionDiv .blocklyHtmlInput, .blocklyWidgetDiv .blocklyHtmlInput,
.blocklyPicture .blocklyText {
  font: ${blockFont().weight} ${blockFont().size}pt ${font};
}
.blocklySvg .blocklyText, .blocklyFlyout .blocklyText, .blocklyAnimationLayer .blocklyText,
.blocklyBlockDragSurface .blocklyText, .blocklyPicture .blocklyText {
  fill: var(--blocks-text);
}
.blocklyTextInputField > .blocklyText, .blocklyNumberField > .blocklyText, .blocklyInputField > .blocklyText {
  fill: var(--blocks-textFieldText);
}
.blocklyInputField > .blocklyFieldRect { fill: var(--blocks-textField); }
.blocklyWidgetDiv .blocklyHtmlInput {
  color: var(--blocks-textFieldText);
  background: var(--blocks-textField);
  outline: none;
}
.blocklyHtmlInput { text-align: center; }
.fieldTextInput.blocklyWidgetDiv, .blocklyWidgetDiv:has(> .blocklyHtmlInput) {
  box-shadow: 0 0 0 4px var(--blocks-fieldShadow);
  border-radius: 100px;
}
.blocklyWidgetDiv:has(> .blocklyBooleanInput) { box-shadow: none; }
.blocklyBooleanInput {
  clip-path: polygon(16px 0, calc(100% - 16px) 0, 100% 50%, calc(100% - 16px) 100%, 16px 100%, 0 50%);
}
.blocklyTextRemoveIcon {
  position: absolute; top: -40px; left: 50%; width: 24px; height: 24px; margin-left: -12px; padding: 0; border: 0;
  border-radius: 50%; background: url("<media>/delete-icon.svg") center / contain no-repeat; cursor: pointer;
}

/* Copies of blocks in lists of the page */
.blocklyPicture { pointer-events: none; user-select: none; }
:is(.injectionDiv, .blocklyPicture) image[*|href^="data:"] { filter: var(--blocks-iconFilter); }
.blocklyCatFace { pointer-events: none; }
.blocklyCatFace > circle { fill: #3b2e2a; }
.blocklyCatFace > path { fill: none; stroke: #3b2e2a; stroke-width: 2; stroke-linecap: round; }

/* Running scripts */
.blocklyGlowingStack {
  filter: drop-shadow(0 0 2px var(--blocks-stackGlow)) drop-shadow(0 0 2px var(--blocks-stackGlow))
    drop-shadow(0 0 3px var(--blocks-stackGlow));
}
.blocklyGlowingBlock > .blocklyPath { stroke: var(--blocks-stackGlow); stroke-width: 3; }
.blocklyDragging > .blocklyPath { fill-opacity: 1; stroke-opacity: 1; }
/* One shadow for all that is dragged */
.blocklyBlockDragSurface > g > .blocklyDragging {
  filter: drop-shadow(0 0 6px rgba(0, 0, 0, var(--blocks-dragShadowOpacity)));
}
.blocklyBlockDragSurface.blocklyBeside .blocklyDragging { pointer-events: none; }
.blocklyDragging.blocklyDraggingDelete { opacity: .6; }
.blocklyInsertionMarker > .blocklyPath {
  fill: var(--blocks-insertionMarker); fill-opacity: var(--blocks-insertionMarkerOpacity);
}
.injectionDiv .blocklyHighlightedConnectionPathVisible { stroke: var(--blocks-replacementGlow); stroke-width: 3; }
.blocklyReplaceable > .blocklyPath { stroke: var(--blocks-replacementGlow); stroke-width: 3; }

/* Categories */
.blocklyToolboxDiv {
  width: 60px; padding: 0; z-index: 40; overflow: hidden auto; scrollbar-width: none;
  background: var(--blocks-toolbox); border-inline-end: 1px solid var(--line, rgba(0, 0, 0, .15));
}
.scratchCategoryMenu { display: block; padding: 4px 0; }
.scratchCategoryMenuItem { margin: 0 3px; padding: 6px 0; border-radius: 8px; text-align: center; cursor: pointer; }
.scratchCategoryMenuItem:hover .blocklyTreeLabel {
  color: color-mix(in srgb, var(--blocks-toolboxHover) 35%, var(--blocks-toolboxText));
}
.scratchCategoryMenuItem.categorySelected { background: var(--blocks-toolboxSelected); }
.blocklyTreeRow:focus { outline: none; }
.blocklyTreeRow:focus-visible .scratchCategoryMenuItem { box-shadow: inset 0 0 0 2px var(--blocks-toolboxHover); }
.blocklyTreeIcon { width: 20px; height: 20px; margin: 0 auto 3px; visibility: visible; }
.scratchCategoryItemBubble { border: 1px solid; border-radius: 50%; box-sizing: border-box; }
.scratchCategoryItemIcon { background: center / contain no-repeat; }
.blocklyTreeLabel {
  display: block; margin-inline: -3px; font: 11px/13px ${font}; color: var(--blocks-toolboxText); overflow-wrap: break-word;
}
.blocklyToolboxDelete, .blocklyToolboxDelete * { cursor: url("<media>/handdelete.cur"), auto; }

/* No name wraps because it is chosen */
.categorySelected .blocklyTreeLabel { font-weight: 700; letter-spacing: -.35px; }

/* Palette */
.blocklyPaletteOver :is(.blocklyFlyout, .blocklyFlyoutScrollbar) {
  transition: translate var(--blocks-palette-slide, 0s), visibility var(--blocks-palette-slide, 0s);
}
.blocklyPaletteOver .blocklyFlyout { overflow: hidden; box-shadow: 0 0 8px rgba(0, 0, 0, .25); }
.blocklyPaletteClosed :is(.blocklyFlyout, .blocklyFlyoutScrollbar) { translate: calc(-1 * var(--blocks-flyout-width)); visibility: hidden; }
[dir=RTL] .blocklyPaletteClosed :is(.blocklyFlyout, .blocklyFlyoutScrollbar) { translate: var(--blocks-flyout-width); }
.blocklyFlyout { background: var(--blocks-flyout); }
.blocklyFlyoutBackground { fill: var(--blocks-flyout); fill-opacity: 1; }
.blocklyFlyoutLabelText { fill: var(--blocks-flyoutLabelColor); font: 500 ${14 * shape.text}pt ${font}; }
.blocklyFlyoutButton { cursor: pointer; }
.blocklyFlyoutButtonShadow { fill: none; }
.blocklyFlyoutButtonBackground { fill: var(--blocks-buttonActiveBackground); stroke: var(--blocks-buttonBorder); }
.blocklyFlyoutButton:hover > .blocklyFlyoutButtonBackground { stroke: var(--blocks-toolboxHover); }
.injectionDiv .blocklyFlyoutButton .blocklyText { fill: var(--blocks-buttonForeground); font: 500 12pt ${font}; }
.blocklyFlyoutCheckboxGroup { cursor: pointer; }
.blocklyFlyoutCheckbox { fill: var(--blocks-checkboxInactiveBackground); stroke: var(--blocks-checkboxInactiveBorder); }
.blocklyFlyoutCheckboxPath { fill: none; stroke: none; stroke-width: 3; stroke-linecap: round; stroke-linejoin: round; }
.checked > .blocklyFlyoutCheckbox {
  fill: var(--blocks-checkboxActiveBackground); stroke: var(--blocks-checkboxActiveBorder);
}
.checked > .blocklyFlyoutCheckboxPath { stroke: var(--blocks-checkboxCheck); }
.blocklyFlyoutStatus { cursor: pointer; }
.blocklyFlyoutStatus > circle { fill: #ff8c1a; }
.blocklyFlyoutStatus.connected > circle { fill: #0fbd8c; }
.blocklyFlyoutStatus > path {
  fill: none; stroke: #fff; stroke-width: 3; stroke-linecap: round; stroke-linejoin: round;
}

/* Scroll bars and zoom */
.injectionDiv .blocklyScrollbarHandle { fill: var(--blocks-scrollbar); }
.injectionDiv .blocklyScrollbarHandle:hover { fill: var(--blocks-scrollbarHover); }
.injectionDiv .blocklyZoomIn { transform: none; }
.injectionDiv .blocklyZoomOut { transform: translateY(39px); }
.injectionDiv .blocklyZoomReset { transform: translateY(78px); }
.injectionDiv .blocklyZoom > image { opacity: .9; filter: var(--blocks-zoomIconFilter); }
.injectionDiv .blocklyZoom > image:hover { opacity: 1; }

/* Menus */
.blocklyDropDownDiv { border-radius: 4px; box-shadow: 0 0 8px 1px var(--blocks-dropDownShadow); font-family: ${font}; }
.blocklyDropDownDiv:focus { outline: none; box-shadow: 0 0 8px 1px var(--blocks-dropDownShadow); }
.blocklyDropDownContent:has(> .blocklyMenu) { max-height: clamp(100px, var(--blocks-menuRoom), 300px); }
.blocklyDropDownDiv .blocklyMenu { font: 700 13px ${font}; }
.blocklyDropDownDiv .blocklyMenuItem { color: var(--blocks-text); padding-block: 6px; border-radius: 4px; line-height: 20px; }
.blocklyDropDownDiv .blocklyMenuItemHighlight { background: var(--blocks-menuHover); }
.blocklyDropDownDiv .blocklyMenuItemSelected .blocklyMenuItemCheckbox {
  background: none; border: solid var(--blocks-text); border-width: 0 2px 2px 0; width: 5px; height: 10px;
  margin: 1px 0 0 -18px;
  transform: rotate(45deg);
}
.blocklyDropDownDiv .blocklyMenuItemRtl.blocklyMenuItemSelected .blocklyMenuItemCheckbox { margin: 1px -18px 0 0; }
.blocklyWidgetDiv .blocklyContextMenu, .blocklyWidgetDiv .blocklyContextMenu:focus {
  min-width: 176px; padding: 4px; border: 1px solid var(--blocks-contextMenuBorder); border-radius: 12px;
  font: 13px/20px ${font}; background: var(--blocks-contextMenuBackground);
  box-shadow: var(--elevation-menu, 0 4px 16px rgba(0, 0, 0, .2));
}
.blocklyContextMenu .blocklyMenuItem {
  padding: 6px 12px; border-radius: 8px; color: var(--blocks-contextMenuForeground);
}
.blocklyContextMenu .blocklyMenuItemDeletes { color: var(--danger, #b3261e); }
.blocklyContextMenu .blocklyMenuSeparator {
  height: 1px; margin: 4px -4px; background: var(--blocks-contextMenuBorder);
}
.blocklyContextMenu .blocklyMenuItemHighlight { background: var(--blocks-contextMenuActiveBackground); }
.blocklyContextMenu .blocklyMenuItemDisabled { color: var(--blocks-contextMenuDisabledForeground); }
.valueReportBox {
  min-width: 50px; max-width: 300px; max-height: 200px; padding: 6px 8px; overflow: hidden auto; text-align: center;
  font: 14px ${font}; color: var(--blocks-valueReportForeground); overflow-wrap: anywhere; white-space: pre-wrap;
  user-select: text;
}

/* Editors of fields */
.blocklyNumPad {
  display: grid; grid-template-columns: repeat(4, 1fr); gap: 6px; padding: 6px; touch-action: manipulation;
}
.blocklyNumPad > button {
  width: 48px; height: 42px; border: 1px solid var(--blocks-numPadBorder); border-radius: 6px; font: 700 16px ${font};
  color: var(--blocks-numPadText); background: var(--blocks-numPadBackground);
}
.blocklyNumPad > button:active { background: var(--blocks-numPadActiveBackground); }
.blocklyNumPad > button:disabled { opacity: .4; }
/* Beside the digits: a row more would be cut off on low screens. */
.blocklyNumPad > .blocklyNumPadErase { grid-area: 1 / 4 / span 4; height: auto; }
.blocklyAngleDial { display: block; cursor: pointer; touch-action: none; }
.blocklyAngleCircle { fill: rgba(0, 0, 0, .12); stroke: rgba(255, 255, 255, .5); }
.blocklyAngleGauge { fill: rgba(255, 255, 255, .3); }
.blocklyAngleMark { stroke: rgba(255, 255, 255, .8); }
.blocklyAngleHand > line { stroke: #fff; stroke-width: 3; }
.blocklyAngleHand > circle, .blocklyAngleCentre { fill: #fff; }
.blocklyAngleHand > path {
  fill: none; stroke: #575e75; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round;
}
.blocklyColourPanel { display: flex; flex-direction: column; gap: 10px; width: 170px; padding: 8px; }
.blocklyColourRow { font: 700 12px/18px ${font}; color: var(--blocks-toolboxText); }
.blocklyColourSlider {
  display: block; width: 100%; height: 22px; margin: 2px 0 0; appearance: none; border-radius: 11px; cursor: pointer;
  background: var(--track); outline-offset: 2px;
}
.blocklyColourSlider::-webkit-slider-thumb {
  appearance: none; width: 26px; height: 26px; border-radius: 50%; background: #fff;
  box-shadow: 0 0 0 4px rgba(0, 0, 0, .15);
}
.blocklyEyedropper {
  height: 32px; padding: 0; border: 0; border-top: 1px solid var(--blocks-contextMenuBorder); background: none;
  cursor: pointer;
}
.blocklyEyedropper::before {
  content: ""; display: block; height: 20px; background: var(--blocks-toolboxText);
  mask: url("<media>/eyedropper.svg") center / 20px no-repeat;
}
.blocklyMatrixThumb { fill: none; }
.blocklyMatrixLight { fill: rgba(0, 0, 0, .25); }
.blocklyMatrixLight.blocklyMatrixOn { fill: #fff; }
.blocklyMatrixArrow { fill: #fff; }
.blocklyMatrixBoard { display: block; cursor: pointer; touch-action: none; }
.blocklyMatrixButtons { display: flex; gap: 6px; padding: 4px; }
.blocklyMatrixButtons > button {
  flex: 1; padding: 5px 8px; border: 0; border-radius: 5px; font: 700 12px ${font}; color: var(--blocks-text);
  background: rgba(0, 0, 0, .2); cursor: pointer;
}
.blocklyNotePanel { display: flex; align-items: center; gap: 4px; padding: 4px; }
.blocklyNoteKeys { position: relative; display: flex; height: 84px; }
.blocklyNoteKey {
  width: 30px; height: 84px; padding: 0 0 4px; border: 1px solid #aaa; border-radius: 0 0 5px 5px; background: #fff;
  color: #575e75;
  display: flex; align-items: end; justify-content: center; font: 11px ${font}; cursor: pointer;
}
.blocklyNoteKey.blocklyNoteBlack {
  width: 20px; height: 52px; margin: 0 -10px; z-index: 1; background: #3b4055; border-color: #222;
}
.blocklyNoteKey.blocklyNoteChosen { background: #ffd54a; }
.blocklyNoteTurn {
  width: 26px; height: 84px; border: 0; border-radius: 5px; font-size: 22px; color: var(--blocks-text);
  background: rgba(0, 0, 0, .2); cursor: pointer;
}
.blocklyNoteTurn:disabled { opacity: .4; cursor: default; }

/* Comments and frames */
.blocklyCommentLine { stroke: #bca903; stroke-width: 1; }
.scratchCommentRect { fill: #fef49c; stroke: #bca903; }
.scratchCommentTopBar { fill: #e4db8c; stroke: #bca903; }
.scratchCommentTools { pointer-events: none; }
.scratchCommentMinimize, .scratchCommentDelete { cursor: pointer; }
.scratchCommentPreview { font: 14px ${font}; fill: #575e75; }
.scratchCommentTextarea {
  display: block; width: 100%; height: 100%; padding: 12px; border: 0; outline: none; resize: none; background: none;
  font: 14pt ${font}; color: #575e75; box-sizing: border-box; user-select: text;
}
.scratchCommentTextarea::placeholder { color: rgba(87, 94, 117, .6); font-style: italic; }
/* What cannot be seen of it makes the corner large enough to be pressed, however small the scripts are. */
.scratchCommentResize, .blocklyFrameResize {
  fill: rgba(0, 0, 0, .3); stroke: transparent; stroke-width: 14px; stroke-linejoin: round;
  vector-effect: non-scaling-stroke; pointer-events: all; cursor: nwse-resize;
}
[dir=RTL] .scratchCommentResize, [dir=RTL] .blocklyFrameResize { cursor: nesw-resize; }
.blocklyComment.blocklySelected > .scratchCommentRect, .blocklyFrame.blocklySelected > .blocklyFrameBox {
  stroke-width: 2;
}
.blocklyFrameBox { fill: rgba(87, 94, 117, .08); stroke: rgba(87, 94, 117, .5); }
.blocklyFrameBar { fill: rgba(87, 94, 117, .2); }
.blocklyFrameTitle { font: 700 12pt ${font}; fill: var(--blocks-toolboxText); }
.blocklyFrameFold { fill: var(--blocks-toolboxText); cursor: pointer; }
`;
