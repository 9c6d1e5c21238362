/*
 * Shows the settings for the mouse pointer, pointer lock and gamepads, and writes them to the
 * project's settings as they change. The fields for an own cursor image appear only while that
 * type is chosen. One button computes the cursor's centre from the image; the link about gamepads
 * needs the address of an online editor and is left out without one.
 */
import {Crosshair} from 'lucide-react';
import {decodePicture} from '../../common/decode-picture';
import {addresses} from '../../ui/desktop/brand';
import {useTranslation} from '../locales/translate';
import {atEnd} from '../page/button';
import {Card} from '../page/card';
import {TextLink} from '../page/links';
import {errorStore} from '../page/task';
import {CheckboxOption, ImageField, NumberField, RadioOption, useOptions, useSettings} from './fields';
import {Group, Hint, Indented, Row} from './rows';

export function InputCard() {
  const translate = useTranslation();
  const settings = useSettings();
  // Choosing another cursor type only hides the image and its centre. Both stay in the settings
  // and are back when `custom` is chosen again.
  const {cursor} = useOptions();
  // Relies on the button being disabled while there is no image, hence the assertion on
  // `cursor.custom`. A picture that cannot be decoded becomes null and ends in an error message,
  // with the old centre kept.
  const center = async (): Promise<void> => {
    const image = await decodePicture(cursor.custom!).catch(() => null);
    if (!image) return errorStore.set(new Error('Image could not be loaded'));
    // Sets both coordinates in one change. Halves are rounded up: an image of 33 by 32 gets the
    // centre 17, 16.
    settings.set('cursor.center', {x: Math.round(image.width / 2), y: Math.round(image.height / 2)});
  };
  // The rows of this card all lie in the groups `cursor` and `chunks`, so its reset names these
  // two. A row from another group would have to be added to the list.
  return (
    <Card title={translate('options.interaction')} accent="#4CBFE6" reset={() => settings.reset(['cursor', 'chunks'])}>
      <Group>
        <RadioOption path="cursor.type" value="auto" label="options.normalCursor" />
        <RadioOption path="cursor.type" value="none" label="options.noCursor" />
        <RadioOption path="cursor.type" value="custom" label="options.customCursor" />
        {cursor.type === 'custom' && (
          <Indented>
            <ImageField path="cursor.custom" sizes={[32, 16]} />
            <Hint>{translate('options.cursorHelp')}</Hint>
            <Row>
              <span>{translate('options.cursorCenter')}</span>
              <label className="labelled">
                X: <NumberField path="cursor.center.x" min={0} />
              </label>
              <label className="labelled">
                Y: <NumberField path="cursor.center.y" min={0} />
              </label>
              <button
                type="button"
                className={`button ${atEnd}`}
                disabled={!cursor.custom}
                onClick={() => void center()}
              >
                <Crosshair size={16} />
                {translate('options.automaticallyCenter')}
              </button>
            </Row>
          </Indented>
        )}
      </Group>
      <Group>
        <CheckboxOption path="chunks.pointerlock" label="options.pointerlock" />
      </Group>
      <Group>
        <CheckboxOption path="chunks.gamepad" label="options.gamepad" />
        {addresses.onlineEditor && (
          <Hint indented>
            <TextLink
              text={translate('options.gamepadHelp')}
              href={`${addresses.onlineEditor}/addons#gamepad`}
              newTab
            />
          </Hint>
        )}
      </Group>
    </Card>
  );
}
