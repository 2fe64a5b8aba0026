/*
 * Lets an administrator work through the waiting posts and the reports. The page component first
 * checks access and the needed services, then mounts Queues, which draws whatever the snapshot of
 * the moderation controller says. Choosing a status on a card only stores a choice; the dialog
 * then collects the reason, and confirm hands both to the controller. Progress and failures come
 * back through the snapshot, not through return values.
 */
import { useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { counted } from '#core/display/format.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { AdminPage } from '#features/admin/area/AdminPage.tsx';
import { AdminRefusal } from '#features/admin/area/AdminRefusal.tsx';
import { adminScopeKey } from '#features/admin/area/adminScope.records.ts';
import { ListSkeleton } from '#features/admin/area/ListSkeleton.tsx';
import { ownAffairsText, refusals } from '#features/admin/area/refusals.records.ts';
import { readModerationMediaUrl } from '#features/posts/media/postMedia.adapter.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { SuccessIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { type Choice, DecisionDialog } from './DecisionDialog.tsx';
import { QueueCard } from './QueueCard.tsx';
import { type PostModerationRuntime, usePostModeration } from './usePostModeration.ts';

export default function PostModerationPage({ runtime }: { runtime: PostModerationRuntime }) {
  const { postService: service, postWorkflow: workflow } = runtime;
  // While commands are paused the page may still stay on screen: keepSessionView() is enough to
  // show the queues, and Queues locks its own buttons through interactive.
  const isHeld = runtime.isInteractive() || runtime.keepSessionView();
  const key = isHeld && adminScopeKey(runtime);
  if (!key) return <AdminRefusal {...refusals.posts} />;
  if (!service || !workflow) return <AdminRefusal title="Moderazione non disponibile." />;
  // The scope serves as React key, so another scope mounts Queues anew and a choice made under the
  // old one is dropped.
  return <Queues key={key} runtime={runtime} service={service} workflow={workflow} />;
}

const queues = [
  { value: 'posts', label: 'Post in attesa' },
  { value: 'reports', label: 'Segnalazioni' },
] as const;

interface QueuesProps {
  runtime: PostModerationRuntime;
  service: NonNullable<PostModerationRuntime['postService']>;
  workflow: NonNullable<PostModerationRuntime['postWorkflow']>;
}

function Queues({ runtime, service, workflow }: QueuesProps) {
  const { controller, interactive, ...state } = usePostModeration(runtime, service);
  const { phase, queue, items, busy, intent, error } = state;
  // Keeps the entry as it was when its button was clicked. Later reads don't replace it, which
  // lets controller.decide() notice that the entry has changed since.
  const [choice, setChoice] = useState<Choice | null>(null);
  // Offline with nothing read yet: the offline text takes the place of the skeleton, which would
  // otherwise wait without end. A queue that is already 'ready' stays visible offline.
  const isUnread = !useOnline() && phase !== 'ready';
  if (phase === 'forbidden') return <AdminRefusal {...refusals.posts} />;

  const isWaiting = !interactive || busy || intent !== null;
  // needsCheck stops decisions and further pages but not the switch between queues, which goes by
  // isWaiting alone. The value is also part of mediaKey, so opened pictures close whenever the
  // lock changes.
  const locked = isWaiting || state.needsCheck;
  const reader = { workflow, expectedAccountId: runtime.accountId };

  // An error with an intent belongs to a decision and gets a notice that repeats that decision.
  // Without an intent, reading the queue again is the remedy. The dialog shows this box too.
  const readFailure = error && !intent && (
    <ErrorBox retryLabel="Aggiorna la coda" busy={busy} onRetry={controller.refresh}>
      {error}
    </ErrorBox>
  );

  // Offline the dialog stays open with its reason, so the moderator can confirm later. Otherwise
  // it closes before the reply is there, and the outcome appears on the page.
  function confirm({ entry, status }: Choice, reason: string): void {
    if (tellOffline()) return;
    setChoice(null);
    void controller.decide(entry, status, reason);
  }

  return (
    <AdminPage
      label="Moderazione Post"
      text="Esamina i Post in attesa e le segnalazioni. Ogni decisione richiede un motivo."
      isReady={phase !== 'loading' || isUnread}
    >
      <nav aria-label="Code di moderazione">
        <Segmented
          label="Coda da mostrare"
          items={queues}
          value={queue}
          disabled={isWaiting}
          onValueChange={controller.select}
        />
      </nav>
      {!interactive && (
        <Note role="status">
          I comandi saranno disponibili quando torni sulla pagina e la sessione è pronta.
        </Note>
      )}
      {error && intent && (
        <CommandNotice retryLabel="Riprova la stessa decisione" onRetry={controller.retry}>
          {error}
        </CommandNotice>
      )}
      {isUnread ? <ErrorBox unasked>{offlineText}</ErrorBox> : readFailure}
      {phase === 'loading' && !isUnread && <ListSkeleton label="Caricamento della coda…" />}
      {phase === 'ready' && (
        <div className="flex flex-col gap-3">
          <p role="status" className="text-xs text-muted">
            {counted(items.length, 'elemento caricato', 'elementi caricati')}
          </p>
          {items.length === 0 && (
            <Card>
              <Empty
                icon={SuccessIcon}
                title="Nessun elemento da moderare."
                text={ownAffairsText}
              />
            </Card>
          )}
          {items.map((entry) => (
            <QueueCard
              key={entry.id}
              {...{ queue, entry, locked }}
              mediaKey={`${state.mediaRevision} ${locked}`}
              sign={(asset) => readModerationMediaUrl(asset, reader)}
              onChoose={(status) => setChoice({ entry, status })}
            />
          ))}
          {state.next_cursor && <LoadMore disabled={locked} onLoad={controller.more} />}
        </div>
      )}
      {choice && runtime.routeActive && (
        <DecisionDialog
          {...choice}
          locked={locked}
          notice={readFailure}
          onConfirm={(reason) => confirm(choice, reason)}
          onClose={() => setChoice(null)}
        />
      )}
    </AdminPage>
  );
}
