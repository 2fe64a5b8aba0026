/*
 * Opens every kind of layer from a row of buttons: dialog, sheets, editor, full page, image
 * viewer, menu, popover, questions and toasts. A single state names the open layer, and closing
 * any of them sets it back to null. Questions, toasts, menu and popover are not in that state: the
 * first two are called as functions, the others bring their own trigger. The editor alone holds
 * back its closing while something is unsaved.
 */
import { useState } from 'react';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { FullScreen } from '#ui/overlays/FullScreen.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { DeleteIcon, EditIcon, MoreIcon, SaveIcon, ShareIcon } from '../icons.ts';
import { ImageViewerDialog } from '#ui/overlays/ImageViewer.tsx';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { Menu, MenuItem, MenuSeparator } from '#ui/overlays/Menu.tsx';
import { Popover } from '#ui/overlays/Popover.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { people, pictures } from './samples.ts';

/**
 * One name instead of six flags, so two of these layers can't be open together. Null is none.
 */
type Layer = 'dialog' | 'sheet' | 'comments' | 'editor' | 'full' | 'images' | null;

/**
 * Stays mounted while it is closed, since `Overlays` renders it at all times and changes just
 * `open`. Its text therefore outlives a closing unless it is cleared.
 */
function Editor({ open, onClose }: { open: boolean; onClose(): void }) {
  const [text, setText] = useState('');
  // Any text counts as unsaved, even a single space. While there is some, the guard also makes the
  // browser ask before the page is closed or reloaded.
  const leave = useUnsavedGuard(text !== '');
  // The end of every way out. Clearing the text matters twice: the next opening would otherwise
  // show the old one, and the guard would go on holding the window with the editor closed.
  const close = () => {
    onClose();
    setText('');
  };
  // “Annulla” and the sheet's own closing go through `leave`: with an empty text they close at
  // once, with 'abc' they ask first, and a no leaves both sheet and text as they were. “Salva”
  // calls `close` directly, because asking whether to discard would make no sense there; it is
  // disabled while the text is empty.
  return (
    <Sheet
      editor
      open={open}
      title="Modifica esperienza"
      onClose={() => leave(close)}
      footer={
        <>
          <Button onClick={() => leave(close)}>Annulla</Button>
          <Button variant="filled" disabled={text === ''} onClick={close}>
            Salva
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <Field label="Ruolo" placeholder="Che cosa facevi" />
        <TextArea
          label="Descrizione"
          rows={6}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
      </div>
    </Sheet>
  );
}

/**
 * Each layer compares its own name with the state, so a button needs to set just that name. The
 * image viewer reports opening and closing through one callback, of which only the closing is
 * used: it is opened from here.
 */
export function Overlays() {
  const [layer, setLayer] = useState<Layer>(null);
  // Doesn't look at which layer is open, so all of them can share it.
  const close = () => setLayer(null);
  // Shared by the button “Conferma” and the red entry of the menu. Both put `void` before the
  // call, since nobody waits for the promise.
  const ask = async () => {
    // The function stops here until the question is answered; the page itself stays usable for
    // React meanwhile.
    const yes = await confirm({
      title: 'Eliminare il post?',
      text: 'L’azione è definitiva.',
      confirm: 'Elimina post',
      tone: 'red',
    });
    // A no ends here without a word; there is nothing to undo, because nothing was done before the
    // answer.
    if (yes) toast.success('Post eliminato');
  };
  // The same course as `ask`, with a `phrase` given along with the question.
  const askPhrase = async () => {
    const yes = await confirm({
      title: 'Eliminare l’account?',
      text: 'Profilo, messaggi e documenti vanno persi per sempre.',
      confirm: 'Elimina account',
      phrase: 'ELIMINA',
      tone: 'red',
    });
    // Even a yes ends in an error toast: no account is touched, and a success would claim
    // otherwise.
    if (yes) toast.error('Account non eliminato: questa è solo una prova.');
  };
  return (
    <div className="flex flex-wrap gap-2">
      <Button onClick={() => setLayer('dialog')}>Dialogo</Button>
      <Button onClick={() => setLayer('sheet')}>Foglio</Button>
      <Button onClick={() => setLayer('comments')}>Foglio espandibile</Button>
      <Button onClick={() => setLayer('editor')}>Editor</Button>
      <Button onClick={() => setLayer('full')}>Pagina intera</Button>
      <Button onClick={() => setLayer('images')}>Immagini</Button>
      <Button onClick={() => void ask()}>Conferma</Button>
      <Button onClick={() => void askPhrase()}>Conferma con frase</Button>
      <Menu trigger={<IconButton icon={MoreIcon} label="Azioni post" variant="soft" />}>
        <MenuItem icon={EditIcon}>Modifica</MenuItem>
        <MenuItem icon={SaveIcon}>Salva post</MenuItem>
        <MenuItem icon={ShareIcon} disabled>
          Condividi
        </MenuItem>
        <MenuSeparator />
        <MenuItem icon={DeleteIcon} tone="red" onSelect={() => void ask()}>
          Elimina
        </MenuItem>
      </Menu>
      <Popover label="Perché lo vedi" trigger={<Button>Spiegazione</Button>}>
        Questo annuncio usa tre competenze del tuo profilo ed è a meno di 20 km da te.
      </Popover>
      <Button
        onClick={() =>
          toast('Conversazione archiviata', { action: { label: 'Annulla', onClick: () => {} } })
        }
      >
        Avviso
      </Button>
      <Button onClick={() => toast.error('Sei offline. Riprova quando torni online.')}>
        Avviso di errore
      </Button>

      <Dialog
        open={layer === 'dialog'}
        onClose={close}
        title="Invita un collega"
        description="Riceverà un messaggio con il tuo nome."
        footer={
          <>
            <Button onClick={close}>Annulla</Button>
            <Button variant="filled" onClick={close}>
              Invia invito
            </Button>
          </>
        }
      >
        <Field label="Email" type="email" />
      </Dialog>
      <Sheet open={layer === 'sheet'} onClose={close} title="Condividi con" flush>
        {people.map(({ name }) => (
          <ListRow key={name} start={<Avatar name={name} />} title={name} onClick={close} />
        ))}
      </Sheet>
      <Sheet open={layer === 'comments'} onClose={close} title="Commenti" height={75} expandable>
        {Array.from({ length: 12 }, (_, index) => `Commento numero ${index + 1}`).map((comment) => (
          <p key={comment} className="border-b border-line py-4">
            {comment}
          </p>
        ))}
      </Sheet>
      <Editor open={layer === 'editor'} onClose={close} />
      <FullScreen
        open={layer === 'full'}
        onClose={close}
        title="Nuovo annuncio"
        action={<Button variant="plain">Salva bozza</Button>}
      >
        <div className="mx-auto max-w-170 p-4">
          <Field label="Titolo dell’annuncio" />
        </div>
      </FullScreen>
      <ImageViewerDialog
        open={layer === 'images'}
        onOpenChange={(open) => !open && close()}
        images={pictures}
      />
    </div>
  );
}
