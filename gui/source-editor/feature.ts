import {FileCode} from 'lucide-react';
import {byOperation} from '../commands/operations';
import type {Feature} from '../features';

/** The project as text. */
export const sourceEditor: Feature = {
  commands: [
    {
      id: 'editAsText',
      menu: ['tools', 1, 5],
      icon: FileCode,
      label: {id: 'vn.plinken.editAsText', defaultMessage: 'Edit as text'},
      keywords: ['plinken', 'source', 'code'],
      ...byOperation('togglePlinkenMode')
    }
  ]
};
