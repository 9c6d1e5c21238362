/*
 * Lays out the sprite pane: the fields of the selected sprite, the list of tiles and the menu that
 * adds sprites. The selected record is looked up by id on each render, and its numbers are rounded
 * for display only. Changes do not come back through local state: fields, tiles and menu call
 * `operations`, and the result arrives as new `sprites`.
 */
import {Brush, Plus, Search, Sparkles, Upload} from 'lucide-react';
import {memo, useMemo} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {AddonSlot} from '../../../ui/controls/addon-slot';
import {classes} from '../../../ui/styles/classes';
import {DragType} from '../../base/drag-type';
import type {StageDisplaySize} from '../../base/screen-sizes';
import {useAppSelector} from '../../base/reducers/app-state';
import type {TargetRecord} from '../../base/reducers/editor/targets';
import {ActionMenu, type ActionMenuButton} from '../../../ui/menus/action-menu';
import {COSTUME_FILES} from '../costumes/costume-upload';
import {useAddButtons, useNameField} from '../asset-list/list-points';
import {SpriteInfo} from './sprite-info';
import {SpriteList} from './sprite-list';
import type {SpriteOperations} from './sprite-operations';
import styles from './sprite-selector.module.css';

const messages = defineMessages({
  library: {id: 'gui.spriteSelector.addSpriteFromLibrary', defaultMessage: 'Choose a Sprite'},
  paint: {id: 'gui.spriteSelector.addSpriteFromPaint', defaultMessage: 'Paint'},
  surprise: {id: 'gui.spriteSelector.addSpriteFromSurprise', defaultMessage: 'Surprise'},
  file: {id: 'gui.spriteSelector.addSpriteFromFile', defaultMessage: 'Upload Sprite'}
});

interface SpriteSelectorProps {
  /**
   * Keyed by id. The list takes its order from `Object.values`, which for keys that are not whole
   * numbers is the order of insertion, so whoever builds this record decides the order of the
   * tiles.
   */
  sprites: Record<string, TargetRecord>;
  selectedId: string | null;
  stageSize: StageDisplaySize;
  operations: SpriteOperations;
}

export function SpriteSelector({sprites, selectedId, stageSize, operations}: SpriteSelectorProps) {
  // While the stage is being edited there is none.
  const selected: TargetRecord | undefined = sprites[selectedId ?? ''];
  // The hook has to run on every render, so it gets an empty name when no sprite is selected. Its
  // text is what `onChangeName` later turns back into a whole name.
  const {text: name} = useNameField('sprite', selected?.name ?? '');
  // Adding 0 turns negative zero into plain zero: -0.4 rounds to -0, and -0 + 0 is 0, so no minus
  // sign can show up. 12.6 becomes 13, and `undefined` stays as it is for the disabled fields.
  const whole = (value?: number): number | undefined => (value === undefined ? undefined : Math.round(value) + 0);
  return (
    <div className={classes('card', styles['sprite-selector'], stageSize === 'small' && styles.small)}>
      <SpriteInfo
        // What is being typed is for this sprite, and goes with it when somebody else deletes that.
        key={selectedId}
        name={name}
        x={whole(selected?.x)}
        y={whole(selected?.y)}
        size={whole(selected?.size)}
        direction={whole(selected?.direction)}
        visible={selected?.visible}
        rotationStyle={selected?.rotationStyle}
        disabled={!selected}
        stageSize={stageSize}
        {...operations.changes}
      />
      <AddonSlot name="above-sprites" />
      <SpriteList
        dragType={DragType.SPRITE}
        items={useMemo(() => Object.values(sprites), [sprites])}
        selectedId={selectedId}
        operations={operations}
        onDrop={operations.drop}
      />
      <AddSpriteMenu operations={operations} />
      <AddonSlot name="sprite-selector" />
    </div>
  );
}

/**
 * With `operations` unchanged, `memo` keeps the menu from being rendered whenever a sprite moves.
 */
const AddSpriteMenu = memo(({operations}: {operations: SpriteOperations}) => {
  const intl = useIntl();
  const isRtl = useAppSelector(state => state.locales.isRtl);
  const library = {title: intl.formatMessage(messages.library), img: Plus, onClick: operations.openLibrary};
  const surprise = {title: intl.formatMessage(messages.surprise), img: Sparkles, onClick: operations.surprise};
  const moreButtons: ActionMenuButton[] = [
    {
      title: intl.formatMessage(messages.file),
      img: Upload,
      // A click on the input opens the browser's file chooser; its change then runs `upload`,
      // which reads the files from the same ref. Pictures are accepted beside sprite files.
      onClick: () => operations.fileInput.current!.click(),
      fileInput: operations.fileInput,
      fileAccept: `${COSTUME_FILES}, .sprite2, .sprite3`,
      fileMultiple: true,
      fileChange: operations.upload
    },
    surprise,
    {title: intl.formatMessage(messages.paint), img: Brush, onClick: operations.paint},
    {...library, img: Search}
  ];
  // The first entry becomes the main button and so needs an `onClick`. The library is passed
  // twice, first with a plus for that place and last with a magnifier for the row of further
  // buttons.
  const [main, ...more] = useAddButtons('sprite', [library, ...moreButtons]);
  return (
    <ActionMenu
      className={styles['add-button']}
      {...main}
      onClick={main.onClick!}
      moreButtons={more}
      tooltipPlace={isRtl ? 'right' : 'left'}
    />
  );
});
AddSpriteMenu.displayName = 'AddSpriteMenu';
