/*
 * Checks how the meta record of a loaded file passes into the next saves, with stamps handed over
 * as an option and with stamps put into the finished text. Both runs share the state of the
 * module, so their order and the reset at the end matter.
 */
import {expect, it} from 'vitest';
import {NamedPoint} from '../../common/named-point';
import {getLastProjectMeta, installProjectMetaStamping, setMetaAuthor} from './meta-stamp';

/** A virtual machine that hands its options through, or one that knows of none. */
function makeVm(nativeMeta: boolean) {
  const vm = {
    runtime: {platform: {name: 'Ovelt', url: ''}},
    points: {
      writeProject: new NamedPoint((_id?: string | null, options?: any) =>
        JSON.stringify({meta: {semver: '3.0.0', vm: '0.2.0', ...options?.meta}})
      ),
      readProject: new NamedPoint((project: any, _archive: any) => project)
    }
  };
  installProjectMetaStamping(vm, {nativeMeta});
  return {
    read: (project: any) => vm.points.readProject.run(project, null),
    save: (id?: string): any => JSON.parse(vm.points.writeProject.run(id)).meta
  };
}

it.each([true, false])('stamps projects, not sprites (native: %s)', async nativeMeta => {
  const {read, save} = makeVm(nativeMeta);
  read({
    meta: {
      semver: '3.0.0',
      createdAt: '2020-01-01T00:00:00.000Z',
      savedAt: 'x',
      extra: 1,
      agent: 'other',
      author: {username: 'old', id: 1}
    }
  });
  const first = save();
  expect(first).toMatchObject({
    semver: '3.0.0',
    vm: '0.2.0',
    created: '2020-01-01T00:00:00.000Z',
    extra: 1,
    platform: {name: 'Ovelt'},
    author: {username: 'old'}
  });
  expect(first).not.toHaveProperty('savedAt');
  expect(first.agent).not.toBe('other');
  expect(getLastProjectMeta()).toMatchObject({edited: first.edited});
  // A target id means a sprite, whose text passes through without a stamp.
  expect(save('sprite')).toEqual({semver: '3.0.0', vm: '0.2.0'});

  setMetaAuthor({username: 'me'});
  // A project without meta clears the creation time, so the next save sets it and later ones keep
  // it.
  read({});
  const created = save();
  // Times have milliseconds, so a short wait makes the two differ.
  await new Promise(resolve => setTimeout(resolve, 2));
  const later = save();
  expect(later).toMatchObject({created: created.created, author: {username: 'me', id: null}});
  expect(later.edited > created.edited).toBe(true);
  // Otherwise the second run would find this author in place of the one from its file.
  setMetaAuthor(null);
});
