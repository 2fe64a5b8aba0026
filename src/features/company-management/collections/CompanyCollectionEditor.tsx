/*
 * Shows one kind of company collection, projects or needs, as a list of cards in which one item at
 * a time can turn into a form. The section frame hands over the loaded data, and cards and forms
 * send their changes back as commands through `editor.mutate`. Two form states live side by side,
 * one for a new item and one for the chosen stored item, and at most one of them is on screen. A
 * form closes after a save only when `mutate` gives a truthy answer, so typed text outlives a
 * failed one.
 */
import { useState } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { useOpenForm } from '#ui/forms/useKeptForm.ts';
import { AddIcon, CloseIcon, PortfolioIcon, SearchIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { type SavingReport, SectionFrame } from '../section/SectionFrame.tsx';
import { useChosenForm } from '../section/useChosenForm.ts';
import {
  type CollectionAction,
  type CollectionItem,
  type CollectionKind,
  type CompanyCollection,
  companyCollectionKinds,
} from './collection.records.ts';
import { collectionSummaryText, collectionTexts, sortedItems } from './collectionTexts.records.ts';
import { NeedForm, ProjectForm } from './ItemForms.tsx';
import { ManagedItemCard } from './ManagedItemCard.tsx';
import type { CollectionEditor } from './useCompanyCollection.ts';

const states = {
  loading: 'Caricamento elenco',
  refresh: 'Aggiorna elenco',
  unavailable: 'Elenco non disponibile.',
  uncertain:
    'Operazione non confermata. Aggiorna l’elenco per verificarne l’esito prima di ripetere la modifica.',
};

interface EditorProps {
  kind: CollectionKind;
  editor: CollectionEditor;
}

export function CompanyCollectionEditor({
  kind,
  editor,
  onSavingChange,
}: EditorProps & SavingReport) {
  return (
    <SectionFrame
      section={editor}
      texts={states}
      onSavingChange={onSavingChange}
      toolbar={<Chip>{collectionSummaryText(kind, editor.data?.[kind] ?? [])}</Chip>}
    >
      {(data) => <CollectionView key={kind} kind={kind} editor={editor} payload={data} />}
    </SectionFrame>
  );
}

/**
 * Mounted with the kind as its key, so a switch between projects and needs starts from fresh state
 * and does not carry `wantsNew` over to the other list.
 */
function CollectionView({ kind, editor, payload }: EditorProps & { payload: CompanyCollection }) {
  const texts = collectionTexts[kind];
  const { item: itemKey, idKey } = companyCollectionKinds[kind];
  const canManage = payload.can_manage;
  const stored = payload[kind] ?? [];
  const Form = kind === 'projects' ? ProjectForm : NeedForm;
  const edit = useChosenForm<CollectionItem>(`${editor.formKey} ${kind}`);
  // Put away, the form of a new item keeps its text: only a save empties it.
  const draft = useOpenForm(`${editor.formKey} new ${kind}`);
  // Read at mount only: a draft that already holds text brings its form back open.
  const [wantsNew, setWantsNew] = useState(draft.isDirty);
  // A chosen stored item hides the new form without resetting `wantsNew`, so the two forms never
  // show together.
  const isAdding = canManage && wantsNew && !edit.chosen;
  // Needs typed changes: an untouched form of a deleted item simply goes away with its item. With
  // a and b stored and a changed form for c, the list shows a, b and c, and c's form is locked
  // because no stored item is left to update.
  const isGone = canManage && edit.isDirty && !stored.some(({ id }) => id === edit.chosen?.id);
  // Deleted by somebody else, it keeps its place with all that was typed into it.
  const items = sortedItems(kind, isGone ? [...stored, edit.chosen!] : stored);
  const sending = { saving: editor.saving, busy: editor.isBusy, locked: editor.isLocked };

  // Names the keys by kind: an update of need n1 becomes `{ action: 'update', needId: 'n1', need:
  // {…} }`. A create drops the id even when one is passed, which happens when a card duplicates
  // its item.
  const commandOf = (action: CollectionAction, id: string | null, fields?: object) => ({
    action,
    ...(action !== 'create' && { [idKey]: id }),
    ...(fields && { [itemKey]: fields }),
  });

  async function add(fields: object): Promise<void> {
    // On a falsy answer the draft and the open form stay as they are, ready for another try.
    if (!(await editor.mutate(commandOf('create', null, fields)))) return;
    draft.close();
    setWantsNew(false);
  }

  async function update(
    id: string,
    changed: object,
    isOvertaken: (latest: CollectionItem) => boolean,
  ): Promise<void> {
    // A function instead of a finished command, so that the decision rests on the collection
    // passed in. It gives null when the item is no longer there or when one of the changed fields
    // was also changed elsewhere, so that nobody's work is overwritten.
    const save = (latest: CompanyCollection) => {
      const item = latest[kind]?.find((one) => one.id === id);
      return item && !isOvertaken(item) ? commandOf('update', id, changed) : null;
    };
    // With nothing changed the form closes without any request.
    if (Object.keys(changed).length === 0 || (await editor.mutate(save))) edit.close();
  }

  // While a stored item is being edited `isAdding` is false, so a press then leaves that item and
  // opens the new form. For readers without the right to manage the value is `false`, which
  // renders nothing.
  const toggle = canManage && (
    <IconButton
      variant={isAdding ? 'soft' : 'filled'}
      icon={isAdding ? CloseIcon : AddIcon}
      label={isAdding ? texts.closeNew : texts.add}
      disabled={editor.saving}
      onClick={() => edit.choose(null, () => setWantsNew(!isAdding))}
    />
  );
  return (
    <section aria-label={texts.title} className="flex flex-col gap-3">
      {!canManage && <Note>Elenco in sola lettura.</Note>}
      <SectionHeading level={3} text={texts.text} action={toggle}>
        {texts.title}
      </SectionHeading>
      {isAdding && (
        <Form
          {...sending}
          formKey={draft.key}
          texts={texts.newForm}
          onSave={(fields) => void add(fields)}
          onCancel={() => {
            // The message of a failed save concerns the form being put away, so it goes with it.
            setWantsNew(false);
            editor.dismissError();
          }}
        />
      )}
      {items.length === 0 && !isAdding && (
        <Empty icon={kind === 'projects' ? PortfolioIcon : SearchIcon} {...texts.empty} />
      )}
      {items.map((item) =>
        canManage && item.id === edit.chosen?.id ? (
          <Form
            key={item.id}
            {...sending}
            locked={isGone || editor.isLocked}
            formKey={edit.formKey}
            item={item}
            texts={isGone ? texts.goneForm : texts.editForm}
            onSave={(...given) => void update(item.id, ...given)}
            onCancel={() => edit.choose(null, editor.dismissError)}
          />
        ) : (
          <ManagedItemCard
            key={item.id}
            kind={kind}
            item={item}
            canManage={canManage}
            busy={editor.isLocked}
            onEdit={() => {
              // Without this reset the new form would come back by itself as soon as the edit
              // closes.
              setWantsNew(false);
              edit.choose(item);
            }}
            onCommand={(action, fields) => void editor.mutate(commandOf(action, item.id, fields))}
          />
        ),
      )}
    </section>
  );
}
