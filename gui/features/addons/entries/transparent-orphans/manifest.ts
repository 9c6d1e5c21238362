/*
 * Describes an addon that lists a stylesheet and no script, with three percentages marked as
 * dynamic.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The const assertion keeps 'integer' a literal type, where it would otherwise widen to string.
 * The bounds are shared, so a default has to lie within 0 to 100.
 */
const percent = (id: string, name: string, value: number) =>
  ({id, name, type: 'integer', default: value, min: 0, max: 100, dynamic: true}) as const;

export default {
  name: 'Block transparency',
  description: 'Adjust the transparency of blocks, with separate options for orphaned blocks and those being dragged.',
  tags: [],
  settings: [
    percent('block', 'Block transparency (%)', 0),
    percent('orphan', 'Orphaned transparency (%)', 25),
    percent('dragged', 'Dragged transparency (%)', 25)
  ],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
