import { useQuery, useQueryClient } from '@tanstack/react-query';
import type { ReactNode, SyntheticEvent } from 'react';
import { createHeldCommand, type Outcome } from '#core/data/heldCommand.ts';
import { isConflict } from '#core/data/refusals.ts';
import { sendSurely } from '#core/data/sendSurely.ts';
import {
  actingAs,
  buildPostScope,
  type PostScope,
  postScopeKey,
  scopedQueryKey,
} from '#core/identity/actingScope.ts';
import { isActingRole } from '#core/identity/scope.ts';
import { afterPaint } from '#core/page/motion.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { PostVisit } from '../services/postVisit.records.ts';
import {
  type PostChange,
  type PostCommand,
  type PostFlag,
  readFlagged,
  rememberFlag,
  untilFlagged,
} from './postFlags.adapter.ts';
import { useSinceRead } from './useSinceRead.ts';

export interface FlagState {
  isOn: boolean;
  likes: number;
  /** A press says why nothing happens, or does nothing while the last one is on its way. */
  isResting: boolean;
  toggle(event?: SyntheticEvent): void;
}

interface FlagSwitchProps {
  flag: PostFlag;
  post: PostRecord;
  service: PostService;
  /** On a profile, what went wrong stands at the control. */
  visit?: PostVisit | null | undefined;
  texts: { unknown: string; failed: string; repeat: string };
  onDone?(isOn: boolean): void;
  children(state: FlagState): ReactNode;
}

/**
 * Behind the heart and the bookmark: shows the wish at once and sends it, then what the backend made
 * of it. A feed holds hundreds, so an idle one has a single state and follows nothing.
 */
export function FlagSwitch(props: FlagSwitchProps) {
  const { flag, post } = props;
  const { user, activeContext } = useUserContext();
  const scope = buildPostScope(user, activeContext);
  const known = post[flag.member] ?? null;
  const Switch = scope && known === null ? ListedSwitch : KnownSwitch;
  // Another account or context starts afresh.
  return (
    <Switch
      key={postScopeKey(scope, post.id)}
      {...props}
      scope={scope}
      known={known}
      isReader={scope !== null && !isActingRole(activeContext.role)}
    />
  );
}

interface KnownProps extends FlagSwitchProps {
  scope: PostScope | null;
  known: boolean | null;
  /** Looks at posts for a company, and does nothing in its name. */
  isReader: boolean;
}

/** For a post that does not say it itself: one list says it for all of them. */
function ListedSwitch(props: KnownProps) {
  const { flag, service, scope, post } = props;
  const { data: ids } = useQuery({
    queryKey: scopedQueryKey(flag.root, scope),
    queryFn: () => readFlagged(flag, service, scope!),
    staleTime: 600_000,
    retry: false,
  });
  return <KnownSwitch {...props} known={ids?.includes(post.id) ?? null} />;
}

interface Since extends PostChange {
  busy: boolean;
  /** The way out of a failed command. Once `wish` is read, that had arrived after all. */
  remedy?: { label: string; onClick(): unknown; wish?: boolean };
}

function KnownSwitch(props: KnownProps) {
  const { flag, post, service, visit, texts, onDone, scope, known, isReader, children } = props;
  const client = useQueryClient();
  const read: PostChange = { [flag.member]: known ?? false, likes_count: post.likes_count ?? 0 };
  const [since, setSince] = useSinceRead<Since>(
    JSON.stringify(read),
    // What others did meanwhile says nothing about a command whose answer was lost.
    ({ busy, remedy }) => busy || remedy?.label === texts.repeat,
  );
  const shown = { ...read, ...since };
  const isOn = shown[flag.member] === true;

  function toggle(event?: SyntheticEvent): void {
    event?.stopPropagation();
    if (since?.busy) return;
    if (isReader) {
      toast.error('Il tuo ruolo può leggere i post, ma non può interagire.');
      return;
    }
    if (!scope || known === null) {
      toast.error(texts.unknown);
      return;
    }
    const wanted = flag.expect(!isOn, shown);
    const command = createHeldCommand<PostCommand, PostChange>({
      async send(command) {
        // Even a request takes time to build, and the pressed heart must not wait for it.
        await afterPaint();
        return sendSurely(() => flag.send(service, command, !isOn));
      },
    });

    const notice = `${flag.member} ${post.id}`;

    async function show(sent: () => Promise<Outcome<PostChange>>): Promise<void> {
      toast.dismiss(notice);
      setSince({ ...wanted, busy: true });
      let isHere = true;
      const leave = onWindowEvent('vesk:context-changed', () => {
        isHere = false;
      });
      const outcome = await sent();
      leave();
      if (outcome.end === 'done') {
        const change = { ...wanted, ...outcome.reply };
        setSince({ ...change, busy: false });
        void rememberFlag(client, flag, scope!, post.id, change);
        if (isHere) onDone?.(change[flag.member] === true);
        return;
      }
      const isUnknown = outcome.end === 'unknown';
      const repeat = () => void show(command.repeat);
      if (visit && isUnknown) {
        return offer({ label: texts.repeat, onClick: repeat, wish: !isOn });
      }
      if (visit && outcome.end === 'refused' && isConflict(outcome.error)) {
        return offer({ label: 'Aggiorna post', onClick: visit.refresh });
      }
      setSince(since);
      if (!isHere) return;
      const retry = {
        action: (
          <button type="button" data-button data-retry onClick={repeat}>
            Riprova
          </button>
        ),
        // Offline it may take a while until it can be sent.
        duration: Number.POSITIVE_INFINITY,
        closeButton: true,
        // It may have arrived all the same, as the next read of the post shows.
        until: (settle: () => void) => untilFlagged(client, flag, scope!, post.id, !isOn, settle),
      };
      toast.error(texts.failed, { id: notice, ...(isUnknown && retry) });
    }
    void show(() => command.give({ ...actingAs(scope), post_id: post.id }));
  }

  const offer = (remedy: NonNullable<Since['remedy']>) => setSince({ busy: false, remedy });

  const isResting = since?.busy === true || isReader || !scope || known === null;
  return (
    <>
      {children({ isOn, likes: shown.likes_count ?? 0, isResting, toggle })}
      {since?.remedy && since.remedy.wish !== isOn && (
        <Button
          data-retry
          size="sm"
          variant="outline"
          className="order-1"
          onClick={(event) => {
            event.stopPropagation();
            setSince(null);
            since.remedy?.onClick();
          }}
        >
          {since.remedy.label}
        </Button>
      )}
    </>
  );
}
