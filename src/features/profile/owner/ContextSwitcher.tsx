/*
 * Draws a button with the active identity and a menu of all the identities the person can act as.
 * Choosing another one first passes through `requestDraftNavigation`, then `switchTo` strips the
 * old conversation from the address and asks the user context to switch. The entries are built
 * anew at each render from the context, so the only state kept here is `busy`, which disables the
 * button and the menu items while a switch runs.
 */
import { useState } from 'react';
import { isRecord } from '#core/data/guards.ts';
import { pickCompanyLogoUrl, toActiveIdentity } from '#core/identity/identity.ts';
import { requestDraftNavigation } from '#core/routing/navigationHistory.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { type UserContextValue, useUserContext } from '#core/identity/userContext.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { cx } from '#ui/cx.ts';
import { overPicture } from '#ui/header/HeaderButton.tsx';
import { CheckIcon, ExpandIcon } from '#ui/icons.ts';
import { Menu, MenuItem, MenuLabel } from '#ui/overlays/Menu.tsx';
import { toast } from '#ui/overlays/toast.tsx';

interface Entry {
  type: ContextType;
  id: string;
  label: string;
  avatar_asset_id: string | null | undefined;
  image: string | null;
}

/**
 * Puts the worker, if there is one, ahead of the companies, which keep their order. Each label
 * ends in a fixed word when the profile offers neither name nor alias.
 */
function entriesOf({
  workerProfile,
  companies,
}: Pick<UserContextValue, 'workerProfile' | 'companies'>): Entry[] {
  const entries: Entry[] = companies.map((company) => ({
    type: 'company',
    id: company.id,
    label: company.name || company.alias || 'Azienda',
    avatar_asset_id: company.logo_asset_id,
    image: pickCompanyLogoUrl(company),
  }));
  if (!workerProfile) return entries;
  const { id, full_name, name, alias } = workerProfile;
  const { profile_image_url, profile_image, avatar_url } = workerProfile;
  const worker: Entry = {
    type: 'worker',
    id,
    label: full_name || name || alias || 'Profilo',
    avatar_asset_id: workerProfile.profile_image_asset_id,
    image: profile_image_url || profile_image || avatar_url || null,
  };
  return [worker, ...entries];
}

const conversationParameters = [
  'conversationId',
  'dmAlias',
  'dmUserName',
  'dmUserAvatar',
  'prefill',
];

/** An open conversation belongs to the old identity: the address must not open it for the new one. */
function leaveConversation(): void {
  // Both events go out before the early return below, so listeners hear of the switch even when
  // the address names no conversation.
  sendWindowEvent('vesk:chat-presence', { conversation_id: null });
  sendWindowEvent('vesk:context-switch-start');
  const { pathname, search, hash } = window.location;
  const query = new URLSearchParams(search);
  const named = conversationParameters.filter((name) => query.has(name));
  for (const name of named) query.delete(name);

  // The router keeps a navigation's own state in the member `usr`.
  let state: unknown = window.history.state;
  const own = isRecord(state) && isRecord(state.usr) ? state.usr : null;
  // With no conversation in the query or in the router's state, the history entry stays untouched
  // and no `popstate` is sent.
  if (named.length === 0 && !own?.conversationId) return;
  // Copies rather than changes the state, keeping its other members: `{ conversationId: 'x', from:
  // '/Home' }` becomes `{ conversationId: null, from: '/Home' }`.
  if (own) state = { ...(state as object), usr: { ...own, conversationId: null } };
  // From `?conversationId=x&prefill=Ciao&a=1` this leaves `?a=1`; when no parameter remains, the
  // question mark goes too.
  const left = query.size > 0 ? `?${query}` : '';
  window.history.replaceState(state, '', pathname + left + hash);
  // `replaceState` fires no event of its own, so without this one whoever listens for `popstate`
  // would go on with the old address.
  window.dispatchEvent(new PopStateEvent('popstate', { state }));
}

/** Lies over a profile's cover and lets its owner act as somebody else. */
export default function ContextSwitcher() {
  const { workerProfile, companies, activeContext, switchContext, recheck } = useUserContext();
  const [busy, setBusy] = useState(false);
  const entries = entriesOf({ workerProfile, companies });
  const identity = toActiveIdentity(activeContext);
  // One identity leaves nothing to choose from. The hooks stand above this return, since React
  // needs them called in the same order at each render.
  if (entries.length < 2 || !identity) return null;
  const current =
    entries.find(({ type, id }) => type === identity.type && id === identity.id) ?? entries[0]!;

  const switchTo = async ({ type, id }: Entry) => {
    setBusy(true);
    // Comes before the switch, so that the new identity does not start on an address that still
    // names the old one's conversation.
    leaveConversation();
    const switched = await switchContext(type, type === 'company' ? id : null);
    // Only an explicit `false` counts as a failure; another result ends without a message.
    if (switched === false) toast.error('Cambio profilo non riuscito. Riprova.');
    setBusy(false);
  };

  return (
    <Menu
      align="start"
      trigger={
        <button
          type="button"
          aria-label="Cambia identità attiva"
          disabled={busy}
          onPointerDown={recheck}
          className={cx(
            'ql-press ql-reach flex h-10 max-w-[min(12rem,100%)] items-center gap-2 rounded-full pr-3 pl-1.5 font-semibold',
            overPicture,
          )}
        >
          <EntryAvatar entry={current} size={28} />
          <span className="truncate">{current.label}</span>
          <ExpandIcon className="size-4 shrink-0" />
        </button>
      }
    >
      <MenuLabel>Usa Vesk come</MenuLabel>
      {entries.map((entry) => (
        <MenuItem
          key={`${entry.type}:${entry.id}`}
          disabled={busy}
          onSelect={() => {
            // Comparing by reference works because `current` is taken from this same array. The
            // switch is handed over as a callback, so an open draft can delay it.
            if (entry !== current) requestDraftNavigation(() => void switchTo(entry));
          }}
        >
          <EntryAvatar entry={entry} size={32} />
          <span className="min-w-0 grow">
            <span className="block truncate font-semibold">{entry.label}</span>
            <span className="block text-xs text-muted">
              {entry.type === 'company' ? 'Azienda' : 'Lavoratore'}
            </span>
          </span>
          {entry === current && <CheckIcon className="size-4.5 text-accent" />}
        </MenuItem>
      ))}
    </Menu>
  );
}

/**
 * The whole entry serves as `identity`, which is why it carries `avatar_asset_id` beside the plain
 * image address.
 */
function EntryAvatar({ entry, size }: { entry: Entry; size: number }) {
  const { label, image, type } = entry;
  return (
    <AvatarImage
      identity={entry}
      src={image}
      name={label}
      type={type}
      initialsLimit={1}
      size={size}
      label=""
    />
  );
}
