/*
 * Replaces the functions that fill the variables category, so that variables and lists come out
 * arranged by the settings, and adds a category for lists to the palette. Settings are read at
 * each call, so a change needs no more than a renewed palette.
 */
import type {Userscript} from '../../api';
import {arrange, splitData} from './arrange';

const run: Userscript = ({addon, msg}) =>
  addon.tab.whileCodeArea((workspace, {points, Colours}) => {
    const {get} = addon.settings;
    // Fetched before its registration is replaced: `parts` still draws its elements from it, and
    // the cleanup restores it.
    const listData = workspace.getToolboxCategoryCallback('VARIABLE')!;
    const parts = (): [Element[], Element[]] => {
      const arrangement = {
        movesReportersDown: get('moveReportersDown'),
        headings: get('separateLocalVariables')
          ? {global: msg('for-all-sprites'), local: msg('for-this-sprite-only')}
          : null,
        // An id without a variable counts as one for all sprites.
        isLocal: (id: string) => workspace.getVariableById(id)?.isLocal ?? false
      };
      const [variables, lists] = splitData(listData(workspace as never) as Element[]);
      return [arrange(variables, arrangement), arrange(lists, arrangement)];
    };
    workspace.registerToolboxCategoryCallback('VARIABLE', () => {
      const [variables, lists] = parts();
      return get('separateListCategory') ? variables : [...variables, ...lists];
    });
    workspace.registerToolboxCategoryCallback('LIST', () => parts()[1]);
    const endXml = points.paletteXml.instead((goOn, given) => {
      const xml = goOn(given);
      const variables = xml.querySelector('category[id="variables"]');
      if (!variables || !get('separateListCategory')) return xml;
      // A shallow clone: it copies the attributes and no children, and those that must differ are
      // overwritten below.
      const lists = variables.cloneNode() as Element;
      const {primary, tertiary} = Colours.data_lists;
      const attributes = {name: msg('list-category'), id: 'lists', colour: primary, secondaryColour: tertiary};
      for (const [name, value] of Object.entries({...attributes, custom: 'LIST'})) lists.setAttribute(name, value);
      variables.after(lists);
      return xml;
    });
    const {renewPalette} = addon.tab;
    const endChanges = addon.settings.onChange(renewPalette);
    renewPalette();
    // The palette is renewed last, when the wrapper is gone and the old callback is back.
    return () => {
      endXml();
      endChanges();
      workspace.registerToolboxCategoryCallback('VARIABLE', listData);
      renewPalette();
    };
  });

export const resources = {'userscript.js': run};
