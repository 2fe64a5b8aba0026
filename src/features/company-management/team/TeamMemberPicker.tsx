/*
 * Lets one person be chosen by searching for a name or alias. The chosen user belongs to the
 * parent, while the typed text and the wish to refocus live here and survive the switch between
 * the two views. With a user selected only their row and a clearing button show; otherwise the
 * field feeds a delayed search whose results are clickable rows.
 */
import { useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { useDelayedRead } from '../section/useDelayedRead.ts';
import type { TeamUser } from './team.records.ts';

interface PickerProps {
  selectedUser: TeamUser | null;
  disabled: boolean;
  onSearch(query: string): Promise<TeamUser[]>;
  onSelect(user: TeamUser | null): void;
}

/**
 * Shared by results and selection, so a person looks the same before and after being chosen.
 */
const rowOf = ({ display_name, display_alias, avatar_url }: TeamUser) => ({
  start: (
    <AvatarImage src={avatar_url} name={display_name || '?'} label="" size={36} initialsLimit={1} />
  ),
  title: display_name,
  text: display_alias && `@${display_alias}`,
});

export function TeamMemberPicker({ selectedUser, disabled, onSearch, onSelect }: PickerProps) {
  const [typed, setTyped] = useState('');
  const [isChoosingAgain, setChoosingAgain] = useState(false);
  const query = typed.trim();
  const isOpen = !disabled && !selectedUser && query.replace(/^@+/, '').length >= 2;
  // A null key stands for no search. The hook must stay above the early return below, since hooks
  // have to run in the same order on each render.
  const {
    value: users = [],
    loading,
    failed,
    retry,
  } = useDelayedRead(isOpen ? query : null, 280, () => onSearch(query));
  if (selectedUser) {
    const clear = (
      <IconButton
        icon={CloseIcon}
        label="Rimuovi selezione"
        className="-mr-2"
        disabled={disabled}
        onClick={() => {
          // The search field mounts once the selection is gone and reads autoFocus at that moment,
          // so the flag has to be set together with the clearing.
          setChoosingAgain(true);
          onSelect(null);
        }}
      />
    );
    return (
      <Card list>
        <ListRow {...rowOf(selectedUser)} end={clear} />
      </Card>
    );
  }
  // The results stand in the page: a list that floats would be cut off by the sheet's edge.
  return (
    <>
      <SearchField
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the cross beside whoever was chosen is gone
        autoFocus={isChoosingAgain}
        label="Cerca membri"
        placeholder="Cerca per nome o alias"
        maxLength={160}
        disabled={disabled}
        busy={loading}
        value={typed}
        onValueChange={setTyped}
      />
      {isOpen && failed && <ErrorBox onRetry={retry}>Errore ricerca utenti</ErrorBox>}
      {isOpen && !failed && users.length === 0 && (
        <output className="px-4 text-muted">
          {loading ? 'Cerco utenti…' : 'Nessun utente trovato'}
        </output>
      )}
      {users.length > 0 && (
        <Card list>
          {users.map((user) => (
            <ListRow
              key={user.userId}
              {...rowOf(user)}
              onClick={() => {
                onSelect(user);
                // Empties the field for the next search; otherwise the old query would run again
                // as soon as the selection is cleared.
                setTyped('');
                // When the parent clears the selection after an add, the field comes back without
                // seizing the focus.
                setChoosingAgain(false);
              }}
            />
          ))}
        </Card>
      )}
    </>
  );
}
