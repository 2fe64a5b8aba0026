/*
 * Lists the stored versions, active or archived, and offers opening, archiving, restoring and
 * deleting for each. Both views are filtered from the one list in model.versions, so switching
 * between them reads nothing anew. Each row asks mayPerform before it enables a button and passes
 * the item itself to perform, which lets the controller compare its version with the current list.
 */
import { useState } from 'react';
import { formatDate } from '#core/display/format.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { ArchiveIcon, DeleteIcon, DocumentIcon, RestoreIcon, RetryIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Emblem } from '#ui/marks/Emblem.tsx';
import type { CvDocument } from './cvDocument.records.ts';
import type { CvAction } from './cvStudio.controller.ts';
import type { CvStudioModel } from './useCvStudio.ts';

/**
 * The keys are the values of a document's status, so the chosen view picks its own text.
 */
const emptyViews = {
  active: {
    icon: DocumentIcon,
    title: 'Nessuna versione disponibile',
    text: 'Configura e genera il tuo primo CV.',
  },
  archived: {
    icon: ArchiveIcon,
    title: 'Nessun CV archiviato',
    text: 'I CV archiviati rimarranno disponibili per il ripristino.',
  },
};

export function CvVersions({ model }: { model: CvStudioModel }) {
  // CVStudio mounts this component when its tab is chosen, so coming back to the tab starts at the
  // active versions again.
  const [view, setView] = useState<CvDocument['status']>('active');
  const versionsIn = (status: typeof view) => model.versions.filter((one) => one.status === status);
  const shown = versionsIn(view);
  // Counts appear once a list has been read or there are items to count. Before that, a label such
  // as "Disponibili · 0" would state something not yet known.
  const isKnown = model.phase === 'ready' || model.versions.length > 0;
  const labelOf = (name: string, status: typeof view) =>
    isKnown ? `${name} · ${versionsIn(status).length}` : name;
  // Rows already present stay visible during a reload, because loading and empty views require an
  // empty selection. With no rows after a failed read neither appears, and the message is left to
  // the error box in CVStudio.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex gap-2">
        <Segmented
          label="Versioni mostrate"
          value={view}
          onValueChange={setView}
          className="grow"
          items={[
            { value: 'active', label: labelOf('Disponibili', 'active') },
            { value: 'archived', label: labelOf('Archiviati', 'archived') },
          ]}
        />
        <IconButton
          icon={RetryIcon}
          label="Aggiorna versioni"
          busy={model.busy}
          onClick={model.refresh}
        />
      </div>
      {shown.length === 0 && model.phase === 'loading' && <Loading />}
      {shown.length === 0 && model.phase === 'ready' && <Empty {...emptyViews[view]} />}
      {shown.length > 0 && (
        <Card list>
          {shown.map((item) => (
            <VersionRow key={item.id} item={item} model={model} />
          ))}
        </Card>
      )}
    </div>
  );
}

/**
 * An archived version can't be opened from here: the row itself is disabled until the version is
 * restored, while its two buttons still follow mayPerform.
 */
function VersionRow({
  item,
  model: { busy, mayPerform, perform },
}: {
  item: CvDocument;
  model: CvStudioModel;
}) {
  const isArchived = item.status === 'archived';
  // A deletion that was begun but not completed. The controller's mayPerform then turns down every
  // action but 'delete', so deleting again is the way to finish it.
  const isLeaving = item.operation_state === 'deletion_pending';
  const mayNot = (action: CvAction) => busy || !mayPerform(action, item);
  const move = isArchived ? 'restore' : 'archive';

  // The list may change while the question is open. The controller's perform tests mayPerform
  // again, with the id and version of this item, before it sends anything.
  async function remove(): Promise<void> {
    const title = 'Eliminare definitivamente questa versione e il suo PDF?';
    if (await confirm({ title, confirm: 'Elimina', tone: 'red' })) perform('delete', item);
  }

  return (
    <div className="flex items-center pr-1">
      <Pressable
        disabled={isArchived || mayNot('open')}
        onClick={() => perform('open', item)}
        className="flex min-w-0 grow items-center gap-3 p-3 text-left"
      >
        <Emblem icon={DocumentIcon} tone={isArchived ? 'grey' : 'sky'} />
        <span className="min-w-0">
          <span className="block truncate font-semibold">{item.title}</span>
          {isLeaving && (
            <span className="block text-xs text-danger">Eliminazione da completare</span>
          )}
          <span className="block text-xs text-muted first-letter:uppercase">
            {item.template} · {formatDate(item.created_date, 'short')}
          </span>
        </span>
      </Pressable>
      <IconButton
        icon={isArchived ? RestoreIcon : ArchiveIcon}
        label={`${isArchived ? 'Ripristina' : 'Archivia'} ${item.title}`}
        disabled={mayNot(move)}
        onClick={() => perform(move, item)}
      />
      <IconButton
        icon={DeleteIcon}
        tone="red"
        label={`Elimina ${item.title}`}
        disabled={mayNot('delete')}
        onClick={() => void remove()}
      />
    </div>
  );
}
