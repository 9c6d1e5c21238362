import {defineMessages} from 'react-intl';

/** Texts that stand in several parts of the window. */
export const texts = defineMessages({
  title: {id: 'vn.variableManager.title', defaultMessage: 'Variable Manager'},
  name: {id: 'vn.variableManager.name', defaultMessage: 'Name'},
  local: {id: 'vn.variableManager.scope.local', defaultMessage: 'For this sprite'},
  global: {id: 'vn.variableManager.scope.global', defaultMessage: 'For all sprites'},
  addData: {id: 'vn.variableManager.addData', defaultMessage: 'New data'},
  emptyList: {id: 'vn.variableManager.emptyList', defaultMessage: 'Empty list'},
  stage: {id: 'gui.stageSelector.stage', defaultMessage: 'Stage'}
});
