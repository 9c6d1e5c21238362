/*
 * Shows the data of the edited target in a modal and holds everything that narrows the view:
 * category, scope, search text, selection and which of two panes is in front. `useRecords`
 * supplies the records and `collect`, which asks for them anew; the handlers here that change or
 * search the data end by calling it. On each render the records pass through the filters into the
 * list, while the detail panel finds its record by id in the unfiltered ones. The create form
 * takes the place of list and panel while `isCreating` is set, and what it creates becomes the
 * selection.
 */
import {ChevronLeft, Cloud, Layers, List, MousePointerClick, Plus, RefreshCw, SearchX, Variable} from 'lucide-react';
import {useDeferredValue, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {EmptySearch, EmptyState} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {SelectMenu} from '../../../ui/controls/select-menu';
import {Sidebar, SidebarContent, SidebarFooter, SidebarItem, SidebarLayout} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {createProjectVariable} from './changes';
import {VariableCreateForm} from './create-form';
import {DataList} from './data-list';
import {VariableDetailPanel} from './detail-panel';
import {originals, searchText, type Scope, type VariableRecord} from './records';
import {categories, defaultFilter, type Category} from './settings';
import {texts} from './texts';
import {useRecords} from './use-records';
import styles from './variable-manager.module.css';

/**
 * The keys are the category names, because the sidebar and the heading look up `labels[category]`.
 * `all` serves the scope menu too, so a new wording for it shows in both places.
 */
const labels = defineMessages({
  all: {id: 'vn.variableManager.filter.all', defaultMessage: 'All'},
  variables: {id: 'vn.variableManager.filter.variables', defaultMessage: 'Variables'},
  lists: {id: 'vn.variableManager.filter.lists', defaultMessage: 'Lists'},
  cloud: {id: 'vn.variableManager.filter.cloud', defaultMessage: 'Cloud'}
});
const icons = {all: Layers, variables: Variable, lists: List, cloud: Cloud};

/**
 * One test per category, used both for the list and for the counts in the sidebar. Those counts
 * take neither search nor scope into account, so a category can show 5 while the list has 2 items.
 * The tests ask only for `type` and `isCloud`, so that the data of the create form can be tested
 * before there is a record of it.
 */
const belongs: Record<Category, (data: Pick<VariableRecord, 'type' | 'isCloud'>) => boolean> = {
  all: () => true,
  // Cloud variables are left out here, so that no record counts under both “Variables” and
  // “Cloud”.
  variables: ({type, isCloud}) => type === 'variable' && !isCloud,
  lists: ({type}) => type === 'list',
  cloud: ({isCloud}) => isCloud
};

/** All variables and lists that the edited sprite can use, with what they hold at the moment. */
export default function VariableManager() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const {records, collect} = useRecords(vm);
  // The getter itself is handed over, not its result: React calls it for the first render only. A
  // default that changes while the window is open does not move the user to another category.
  const [category, setCategory] = useState<Category>(defaultFilter.get);
  const [wantedScope, setScope] = useState<'all' | Scope>('all');
  const [search, setSearch] = useState('');
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isCreating, setCreating] = useState(false);
  const [view, setView] = useState<'list' | 'content'>('list');
  // Null both for the stage and when no target is being edited. The local scope and local data in
  // the create form are offered only when there is a sprite.
  const sprite = vm.editingTarget?.isStage === false ? vm.editingTarget : null;
  // The scope menu has no “local” entry without a sprite, so that wish counts as “all” for as long
  // as the stage is edited. The wish itself stays in the state: back on a sprite, “local” applies
  // again.
  const scope = !sprite && wantedScope === 'local' ? 'all' : wantedScope;
  // Deferred, so that typing stays fluent while a long list is filtered; `wanted` can lag behind
  // `search` for a render. It is in lower case, so `searchText` has to give lower case as well for
  // letters to match.
  const wanted = useDeferredValue(search.trim().toLowerCase());
  // All three conditions must hold. The search comes last, so that the text of a record is only
  // put together when scope and category have let it through, and not at all for an empty search.
  const shown = records.filter(
    record =>
      (scope === 'all' || record.scope === scope) &&
      belongs[category](record) &&
      (!wanted || searchText(record).includes(wanted))
  );
  // Values are searched too, and they can change while the project runs, so each change of the
  // search text also collects the records again. Clearing the search goes through here as well.
  const find = (text: string): void => {
    setSearch(text);
    collect();
  };
  // Looked up in all records, not in `shown`: the panel stays open when a filter hides its record
  // but leaves others in the list. An id that is no longer among the records gives undefined, and
  // the hint to select something appears.
  const selected = records.find(({id}) => id === selectedId);
  // The room in the browser window less 32 pixels, but never under 360. Each limit of the modal is
  // capped with it, so that the minimum cannot exceed the maximum: an inner width of 500 gives 468
  // for width, minimum and maximum alike, one of 1200 gives 880, 640 and 1168.
  const width = Math.max(360, innerWidth - 32);
  const height = Math.max(420, innerHeight - 32);

  // The target has to change before `collect`, which should read the data of the new one. The
  // selection is dropped because it may be a local variable of the sprite that was left.
  const edit = (id: string): void => {
    vm.setEditingTarget(id);
    setSelectedId(null);
    collect();
  };
  // The form stands in the content pane, so a layout that shows one pane at a time has to turn to
  // it.
  const startCreating = (): void => {
    setCreating(true);
    setView('content');
  };
  const title = formatMessage(texts.title);
  const editingFor = formatMessage({id: 'vn.variableManager.selectedSprite', defaultMessage: 'Editing data for'});
  const newButton = (className: string) => (
    <button type="button" className={className} onClick={startCreating}>
      <Plus size={16} />
      <FormattedMessage {...texts.addData} />
    </button>
  );
  return (
    <WindowedModal
      id="variableManagerModal"
      centered
      contentLabel={title}
      width={Math.min(880, width)}
      height={Math.min(560, height)}
      minWidth={Math.min(640, width)}
      minHeight={Math.min(420, height)}
      maxWidth={width}
      maxHeight={height}
      onRequestClose={() => dispatch(closeModal('variableManagerModal'))}
    >
      <SidebarLayout className={styles.layout} mobileView={view}>
        <Sidebar
          width="narrow"
          ariaLabel={formatMessage({
            id: 'vn.variableManager.sectionsAria',
            defaultMessage: 'Variable Manager sections'
          })}
          header={
            <div className={styles.sidebarHead}>
              <small>{editingFor}</small>
              <SelectMenu
                width="100%"
                ariaLabel={editingFor}
                value={vm.editingTarget?.id ?? ''}
                options={originals(vm).map(target => ({
                  value: target.id,
                  label: target.isStage ? formatMessage(texts.stage) : target.getName()
                }))}
                onChange={edit}
              />
            </div>
          }
          footer={
            <SidebarFooter>
              <SidebarItem
                icon={RefreshCw}
                label={formatMessage({id: 'vn.variableManager.refresh', defaultMessage: 'Refresh data'})}
                onClick={collect}
              />
            </SidebarFooter>
          }
        >
          {categories.map(one => (
            <SidebarItem
              key={one}
              icon={icons[one]}
              label={formatMessage(labels[one])}
              count={records.filter(belongs[one]).length}
              selected={one === category && !isCreating}
              onClick={() => {
                setCategory(one);
                setView('content');
              }}
            />
          ))}
        </Sidebar>
        <SidebarContent className={styles.manager}>
          <button type="button" className={`button button-quiet ${styles.back}`} onClick={() => setView('list')}>
            <ChevronLeft size={16} />
            {title}
          </button>
          {isCreating ? (
            <VariableCreateForm
              canCreateCloud={vm.runtime.canAddCloudVariable()}
              hasLocalTarget={sprite !== null}
              onCancel={() => setCreating(false)}
              onCreate={data => {
                // The id is kept at once, though `records` does not have it yet. Until the
                // collecting below is done, `selected` is undefined; then the panel opens on the
                // new entry.
                setSelectedId(createProjectVariable(vm, records, data));
                setCreating(false);
                // It must not be hidden as soon as it is there.
                setSearch('');
                // A category that fits is kept. A cloud variable made under “Variables” fails that
                // test and leads to “All”; made under “Cloud”, it leaves the category alone.
                if (!belongs[category](data)) setCategory('all');
                // Compares the scope in effect, not the wished one. Something global made under
                // “local” resets the filter, while under “global” nothing changes.
                if (scope !== data.scope) setScope('all');
                // By then the project knows it.
                setTimeout(collect);
              }}
            />
          ) : (
            <>
              <header className={styles.head}>
                <h2>
                  <FormattedMessage {...labels[category]} />
                </h2>
                <span>
                  <FormattedMessage
                    id="vn.variableManager.itemCount"
                    defaultMessage="{count, plural, one {# item} other {# items}}"
                    values={{count: shown.length}}
                  />
                </span>
                {newButton('button button-primary')}
              </header>
              <div className={styles.tools}>
                <SearchField
                  value={search}
                  onChange={find}
                  placeholder={formatMessage({
                    id: 'vn.variableManager.search',
                    defaultMessage: 'Search names and values'
                  })}
                />
                <SelectMenu
                  align="right"
                  className={styles.scope}
                  ariaLabel={formatMessage({
                    id: 'vn.variableManager.filterScopeAria',
                    defaultMessage: 'Filter by scope'
                  })}
                  value={scope}
                  options={[
                    {value: 'all', label: formatMessage(labels.all)},
                    {value: 'global', label: formatMessage(texts.global)},
                    ...(sprite ? [{value: 'local', label: formatMessage(texts.local)}] : [])
                  ]}
                  onChange={value => setScope(value as typeof scope)}
                />
              </div>
              {shown.length ? (
                <>
                  <DataList records={shown} selectedId={selectedId} onSelect={setSelectedId} />
                  {selected ? (
                    <VariableDetailPanel
                      key={selected.id}
                      vm={vm}
                      record={selected}
                      records={records}
                      onChanged={collect}
                    />
                  ) : (
                    <div className={styles.nothing}>
                      <EmptyState
                        icon={MousePointerClick}
                        title={
                          <FormattedMessage
                            id="vn.variableManager.select"
                            defaultMessage="Select something to inspect"
                          />
                        }
                        hint={
                          <FormattedMessage
                            id="vn.variableManager.selectHelp"
                            defaultMessage="Choose a variable or list to edit its name, value, items, and stage monitor."
                          />
                        }
                      />
                    </div>
                  )}
                </>
              ) : (
                <div className={`${styles.nothing} ${styles.wide}`}>
                  {wanted ? (
                    <EmptySearch query={search} onClear={() => find('')} />
                  ) : (
                    <EmptyState
                      icon={SearchX}
                      title={<FormattedMessage id="vn.variableManager.empty" defaultMessage="No matching data" />}
                      hint={
                        <FormattedMessage
                          id="vn.variableManager.emptyHelp"
                          defaultMessage="Try another filter, or create a variable or list."
                        />
                      }
                    >
                      {newButton('button')}
                    </EmptyState>
                  )}
                </div>
              )}
            </>
          )}
        </SidebarContent>
      </SidebarLayout>
    </WindowedModal>
  );
}
