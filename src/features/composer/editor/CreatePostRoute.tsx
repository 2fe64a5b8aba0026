/*
 * Decides whether the active profile may write a post and, if so, opens the composer as a page on
 * the shared draft. Control passes from the route to a worker or a company branch, each with its
 * own check, and both end in BoundComposer. That one loads the draft store, binds the draft and
 * shows the composer once a binding exists. Until then, each step shows either a wait or a
 * refusal.
 */
import type { ReactNode } from 'react';
import { useResource } from '#core/hooks/useResource.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { type LazyStore, useLazyStore } from '#core/page/lazyStore.ts';
import type { HubService } from '#features/jobs/hub/hub.records.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { PostDraftSession } from '../drafts/draftSessions.controller.ts';
import { canAuthorPosts, draftOwnerKey } from '../drafts/postDraft.records.ts';
import { usePostDraftBinding } from '../drafts/usePostDraftBinding.ts';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { PagePostComposer } from './PagePostComposer.tsx';

export interface CreatePostRuntime extends ScreenRuntime {
  user: AccountRecord;
  /** The very object of the page's services. */
  postWorkflow: PostWorkflow | null;
  postDraftSession: LazyStore<PostDraftSession> | null;
  /** A company's hub says whether this member may write for it. */
  service: Pick<HubService, 'getCompanyHub'>;
  onDone(): void;
}

interface RouteProps {
  runtime: CreatePostRuntime;
}

/**
 * An output element is a polite live region, so screen readers announce these waiting texts
 * without interrupting.
 */
const Status = ({ children }: { children: ReactNode }) => (
  <output className="block px-6 py-12 text-center text-muted">{children}</output>
);

/**
 * Unlike Status, a refusal is an alert and is announced at once.
 */
const Refusal = ({ children }: { children: ReactNode }) => (
  <Note role="alert" tone="amber">
    {children}
  </Note>
);

/** The composer as a page. It shares its draft with Home's. */
export default function CreatePostRoute({ runtime }: RouteProps) {
  const { isReady, context_type } = runtime.scope;
  // Every type but 'company' takes the worker branch, which checks the role itself. The branches
  // are components rather than calls because they use different hooks, and React must mount them
  // apart when the context changes.
  const Branch = context_type === 'company' ? CompanyPostRoute : WorkerPostRoute;
  return (
    <Page>
      <PageHeader title="Crea Post" />
      {isReady ? <Branch runtime={runtime} /> : <Status>Attendi il profilo attivo…</Status>}
    </Page>
  );
}

function WorkerPostRoute({ runtime }: RouteProps) {
  const { scope, accountId, user } = runtime;
  const { activeContext } = useUserContext();
  // The runtime was handed in while the active context is read live. Comparing owner keys makes
  // sure both name the same context, so a page made for one profile does not write as another.
  const isAllowed =
    canAuthorPosts(scope) &&
    accountId === user.id &&
    draftOwnerKey(scope) === draftOwnerKey(activeContext);
  if (!isAllowed) return <Status>Pubblicazione non disponibile nel profilo attivo.</Status>;
  return <BoundComposer runtime={runtime} />;
}

function CompanyPostRoute({ runtime }: RouteProps) {
  const { acting, scope, service } = runtime;
  // The key is text, so an equal acting in a new object gives the same key. It is null while the
  // scope is not ready.
  const hub = useResource({
    key: scope.isReady ? JSON.stringify(acting) : null,
    read: (assertCurrent) => service.getCompanyHub(acting, { assertCurrent }),
  });
  // Strictly true: before the hub has loaded the value is undefined, and that counts as no right.
  const mayWrite = hub.value?.write_access.can_manage === true;
  if (mayWrite) return <BoundComposer runtime={runtime} />;
  // The value is looked at before the status, so an answer still held decides even if the status
  // is 'error'. The error box is left for the case with no answer at all.
  if (hub.value) {
    return <Refusal>Il ruolo attuale non consente di pubblicare per questa azienda.</Refusal>;
  }
  if (hub.status !== 'error') return <Status>Verifica pubblicazione…</Status>;
  return (
    <ErrorBox busy={hub.refreshing} onRetry={hub.refresh}>
      Impossibile verificare il permesso di pubblicazione.
    </ErrorBox>
  );
}

/** It goes when the right does. A post on its way goes on, as behind any page. */
function BoundComposer({ runtime }: RouteProps) {
  const { postDraftSession, postWorkflow: workflow, user, scope, onDone } = runtime;
  const store = useLazyStore(postDraftSession);
  // Both hooks run before the returns below, and the binding accepts a store or workflow that is
  // still null.
  const binding = usePostDraftBinding({ store, workflow, currentUser: user });
  // Missing services are refused outright, while a missing binding just means waiting, so this
  // test has to come first.
  if (!postDraftSession || !workflow) return <Refusal>Pubblicazione non disponibile.</Refusal>;
  // Past this point the binding's id is the composer's key: another binding mounts a new composer,
  // and local state does not carry over from one draft to the next.
  if (!binding) return <Status>Verifica della bozza…</Status>;
  return (
    <PagePostComposer
      key={binding.id}
      contextType={scope.context_type!}
      {...{ binding, user, onDone }}
    />
  );
}
