import type { ReactNode } from 'react';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import type { PostDraftSession } from '../drafts/draftSessions.controller.ts';
import { canAuthorPosts, draftAuthorityKey } from '../drafts/postDraft.records.ts';
import { usePostDraftBinding } from '../drafts/usePostDraftBinding.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.adapter.ts';
import { PagePostComposer } from './PagePostComposer.tsx';

export interface CreatePostRuntime extends ScreenRuntime {
  user: AccountRecord;
  /** The very object of the page's services. */
  postWorkflow: PostWorkflow | null;
  postDraftSession: PostDraftSession | null;
  onDone(): void;
}

interface RouteProps {
  runtime: CreatePostRuntime;
}

const Status = ({ children }: { children: ReactNode }) => (
  <output className="block px-6 py-12 text-center text-muted">{children}</output>
);

const Refusal = ({ children }: { children: ReactNode }) => (
  <Note role="alert" tone="amber">
    {children}
  </Note>
);

/** The composer as a page. It shares its draft with Home's. */
export default function CreatePostRoute({ runtime }: RouteProps) {
  const { isReady, context_type } = runtime.scope;
  const Branch = context_type === 'company' ? CompanyPostRoute : WorkerPostRoute;
  return (
    <section
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="mx-auto w-full max-w-170"
    >
      <h1 className="mb-3 text-xl font-bold">Crea Post</h1>
      {isReady ? <Branch runtime={runtime} /> : <Status>Attendi il profilo attivo…</Status>}
    </section>
  );
}

function WorkerPostRoute({ runtime }: RouteProps) {
  const { scope, accountId, user } = runtime;
  const { activeContext } = useUserContext();
  const isAllowed =
    canAuthorPosts(scope) &&
    accountId === user.id &&
    draftAuthorityKey(scope) === draftAuthorityKey(activeContext);
  if (!isAllowed) return <Status>Pubblicazione non disponibile nel profilo attivo.</Status>;
  return <BoundComposer runtime={runtime} />;
}

function CompanyPostRoute({ runtime }: RouteProps) {
  if (!canAuthorPosts(runtime.scope)) {
    return <Refusal>Il ruolo attuale non consente di pubblicare per questa azienda.</Refusal>;
  }
  return <BoundComposer runtime={runtime} />;
}

function BoundComposer({ runtime, isPermitted }: RouteProps & { isPermitted?(): boolean }) {
  const { postDraftSession: store, postWorkflow: workflow, user, scope, onDone } = runtime;
  const binding = usePostDraftBinding({ store, workflow, currentUser: user });
  if (!store || !workflow) return <Refusal>Pubblicazione non disponibile.</Refusal>;
  if (!binding) return <Status>Verifica della bozza…</Status>;
  return (
    <PagePostComposer
      key={binding.id}
      contextType={scope.context_type!}
      {...{ binding, user, isPermitted, onDone }}
    />
  );
}
