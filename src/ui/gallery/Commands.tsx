/*
 * Lays out text and icon buttons in four rows: the variants in the usual tone, the same variants
 * in red, then busy, disabled and small ones, and last those with an icon alone. There is no state
 * and no handler, so what differs between two buttons is just what their props say.
 */
import { Button } from '#ui/commands/Button.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AddIcon, DeleteIcon, MoreIcon, NotificationsIcon, SendIcon, ShareIcon } from '../icons.ts';

/**
 * An icon button shows no text of its own, so its `label` is the only wording it is given. Busy is
 * a flag beside the text, not a text by itself: where the wording changes meanwhile, as in
 * “Salvataggio…”, the caller passes the new words as well.
 */
export function Commands() {
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <Button variant="filled" icon={AddIcon}>
          Crea post
        </Button>
        <Button>Annulla</Button>
        <Button variant="outline" icon={ShareIcon}>
          Condividi
        </Button>
        <Button variant="plain">Vedi tutti</Button>
      </div>
      <div className="flex flex-wrap gap-2">
        <Button variant="filled" tone="red" icon={DeleteIcon}>
          Elimina
        </Button>
        <Button tone="red">Segnala</Button>
        <Button variant="outline" tone="red">
          Blocca
        </Button>
        <Button variant="plain" tone="red">
          Rimuovi
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="filled" busy>
          Salvataggio…
        </Button>
        <Button variant="filled" disabled>
          Pubblica
        </Button>
        <Button busy>Attendi</Button>
        <Button disabled>Non disponibile</Button>
        <Button size="sm" variant="filled">
          Segui
        </Button>
        <Button size="sm">Messaggio</Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <IconButton icon={SendIcon} label="Invia" variant="filled" />
        <IconButton icon={AddIcon} label="Aggiungi" variant="soft" />
        <IconButton icon={MoreIcon} label="Altre azioni" />
        <IconButton icon={DeleteIcon} label="Elimina" tone="red" />
        <IconButton icon={NotificationsIcon} label="Notifiche" badge={<CountBadge count={7} />} />
        <IconButton icon={SendIcon} label="Invio" busy variant="soft" />
        <IconButton icon={SendIcon} label="Invia" disabled />
      </div>
    </>
  );
}
