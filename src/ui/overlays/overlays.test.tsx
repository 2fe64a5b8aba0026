import { act, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { type MouseEvent, useState } from 'react';
import { expect, it, vi } from 'vitest';
import { PageVisitContext } from '#core/page/layoutContexts.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { confirm, ConfirmHost } from './Confirm.tsx';
import ConfirmDialog from './ConfirmDialog.tsx';
import { Dialog } from './Dialog.tsx';
import { Menu, MenuItem } from './Menu.tsx';
import { ImageViewerDialog } from './ImageViewer.tsx';
import { offerCopy } from './offerCopy.ts';
import { lockPageScroll } from './scrollLock.ts';
import { toast, ToastHost } from './toast.tsx';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';

const button = (name: string) => screen.getByRole('button', { name });

it.each([
  { browser: 'Chromium' },
  // A press gives a button no focus there.
  { browser: 'Safari', onMouseDown: (event: MouseEvent) => event.preventDefault() },
])('gives the focus back to the button that opened a dialog, in $browser', async (press) => {
  function Page() {
    const [open, setOpen] = useState(false);
    return (
      <>
        <Button onClick={() => setOpen(true)} onMouseDown={press.onMouseDown}>
          Invita
        </Button>
        <Dialog open={open} onClose={() => setOpen(false)} title="Invita un collega">
          <input aria-label="Email" />
        </Dialog>
      </>
    );
  }
  render(<Page />);
  await userEvent.click(button('Invita'));
  expect(screen.getByRole('dialog', { name: 'Invita un collega' })).toContainElement(
    document.activeElement as HTMLElement,
  );
  await userEvent.keyboard('{Escape}');
  await waitFor(() => expect(button('Invita')).toHaveFocus());
});

it('confirms only once the phrase is written', async () => {
  const onConfirm = vi.fn<() => void>();
  render(
    <ConfirmDialog
      open
      title="Eliminare?"
      confirm="Elimina"
      phrase="ELIMINA"
      onConfirm={onConfirm}
      onClose={() => {}}
    />,
  );
  const field = screen.getByLabelText('Scrivi ELIMINA per confermare');
  await userEvent.type(field, 'elimina');
  expect(button('Elimina')).toBeDisabled();
  await userEvent.clear(field);
  await userEvent.type(field, 'ELIMINA ');
  await userEvent.click(button('Elimina'));
  expect(onConfirm).toHaveBeenCalledOnce();
});

it('asks before unsaved text is dropped, and only then', async () => {
  const onClose = vi.fn<() => void>();
  function Form({ unsaved }: { unsaved: boolean }) {
    const leave = useUnsavedGuard(unsaved);
    return <Button onClick={() => leave(onClose)}>Chiudi</Button>;
  }
  const page = (unsaved: boolean) => (
    <>
      <Form unsaved={unsaved} />
      <ConfirmHost />
    </>
  );
  const { rerender } = render(page(true));
  await userEvent.click(button('Chiudi'));
  await userEvent.click(await screen.findByRole('button', { name: 'Continua a modificare' }));
  expect(onClose).not.toHaveBeenCalled();
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false);

  await userEvent.click(button('Chiudi'));
  await userEvent.click(button('Scarta'));
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());

  rerender(page(false));
  await userEvent.click(button('Chiudi'));
  expect(onClose).toHaveBeenCalledTimes(2);
  expect(window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

it('takes a question back that the next person would have to answer', async () => {
  const { rerender } = render(<ConfirmHost key="giulia" />);
  const answer = confirm({ title: 'Rimuovere Marco?', confirm: 'Rimuovi' });
  await screen.findByText('Rimuovere Marco?');
  rerender(<ConfirmHost key="sara" />);
  await expect(answer).resolves.toBe(false);
  await waitFor(() => expect(screen.queryByText('Rimuovere Marco?')).toBeNull());
});

it('holds the page until the last of several layers lets go', () => {
  const { style } = document.body;
  style.overflow = 'clip';
  const first = lockPageScroll();
  const second = lockPageScroll();
  expect([style.overflow, style.position]).toEqual(['hidden', 'fixed']);
  style.pointerEvents = 'none';
  first();
  first();
  expect(style.position).toBe('fixed');
  style.pointerEvents = '';
  second();
  expect(document.body.getAttribute('style')).toBe('overflow: clip;');
});

it('takes one press while busy, and keeps the focus', async () => {
  const submit = vi.fn<(event: Event) => void>((event) => event.preventDefault());
  const form = (busy: boolean) => (
    <form onSubmit={(event) => submit(event.nativeEvent)}>
      <input aria-label="Nome" />
      <Button type="submit" busy={busy}>
        Salva
      </Button>
    </form>
  );
  const { rerender } = render(form(false));
  await userEvent.click(button('Salva'));
  rerender(form(true));
  await userEvent.click(button('Salva'));
  expect(button('Salva')).toHaveFocus();
  await userEvent.type(screen.getByLabelText('Nome'), 'Giulia{Enter}');
  expect(submit).toHaveBeenCalledOnce();
});

it('shows the images that exist and stops at both ends', async () => {
  const images = ['https://a.test/1.png', ' ', 'https://a.test/2.png'];
  const onOpenChange = vi.fn<(open: boolean) => void>();
  render(<ImageViewerDialog open images={images} initialIndex={7} onOpenChange={onOpenChange} />);
  const shown = () => screen.getByRole('img').getAttribute('alt');
  expect(shown()).toBe('Immagine 2 di 2');
  await userEvent.keyboard('{ArrowRight}');
  expect(shown()).toBe('Immagine 2 di 2');
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  expect(shown()).toBe('Immagine 1 di 2');
  expect(button('Immagine precedente')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).toHaveBeenCalledWith(false);
});

it('keeps a message whose predecessor is just fading', async () => {
  render(<ToastHost />);
  const shown = (text: string) => screen.queryByText(text)?.closest('[data-removed]');
  toast.error('Immagine rifiutata', { id: 'image', duration: 1 });
  await waitFor(() => expect(shown('Immagine rifiutata')).toHaveAttribute('data-removed', 'true'));
  toast.success('Immagine aggiornata', { id: 'image' });
  await waitFor(() => expect(shown('Immagine rifiutata')).toBeUndefined());
  expect(shown('Immagine aggiornata')).toHaveAttribute('data-removed', 'false');
  toast.success('Copertina aggiornata', { id: 'image' });
  await waitFor(() => expect(shown('Copertina aggiornata')).toBeTruthy());
  expect(shown('Immagine aggiornata')).toBeUndefined();
  toast.dismiss('image');
  await waitFor(() => expect(shown('Copertina aggiornata')).toBeUndefined());
});

it('words on offer stay until the browser has copied them', async () => {
  const person = userEvent.setup();
  render(<ToastHost />);
  offerCopy('Il post non c’è più.', 'Bella idea!');
  const copying = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error());
  await person.click(await screen.findByRole('button', { name: 'Copia' }));
  expect(await screen.findByText('Impossibile copiare il testo. Riprova.')).toBeInTheDocument();
  await person.click(button('Copia'));
  await waitFor(() => expect(screen.queryByText('Il post non c’è più.')).toBeNull());
  expect(copying).toHaveBeenLastCalledWith('Bella idea!');
});

it('a toast that its own button closes waits for nothing any more', async () => {
  render(<ToastHost />);
  const stop = vi.fn<() => void>();
  const action = { label: 'Riprova', onClick: vi.fn<() => void>() };
  toast.error('Non inviato', { id: 'waiting', duration: Infinity, action, until: () => stop });
  const retry = await screen.findByRole('button', { name: 'Riprova' });
  await userEvent.click(retry, { pointerEventsCheck: 0 });
  expect(action.onClick).toHaveBeenCalledOnce();
  expect(stop).toHaveBeenCalledOnce();
});

it('a step back closes one layer after the other, and none of a hidden page', async () => {
  const stepBack = () => act(async () => sendWindowEvent('vesk:request-back', { source: 'test' }));
  const staying = vi.fn<() => void>();
  function Page({ visit }: { visit: number | null }) {
    const [open, setOpen] = useState(true);
    return (
      <PageVisitContext value={visit}>
        <Dialog open={open} onClose={() => setOpen(false)} title="Annuncio">
          <Menu trigger={<Button>Altro</Button>}>
            <MenuItem>Archivia</MenuItem>
          </Menu>
        </Dialog>
      </PageVisitContext>
    );
  }
  const { rerender } = render(<Page visit={1} />);
  await userEvent.click(button('Altro'));
  expect(await stepBack()).toBe(false);
  expect(screen.queryByRole('menu')).toBeNull();
  await waitFor(() => expect(button('Altro')).toHaveFocus());

  rerender(<Page visit={null} />);
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(await stepBack()).toBe(true);
  rerender(<Page visit={1} />);
  expect(screen.getByRole('dialog')).toBeVisible();
  // Who comes to the page by another way begins anew.
  rerender(<Page visit={null} />);
  rerender(<Page visit={2} />);
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(await stepBack()).toBe(true);

  // While it may not be closed, neither does the page below it.
  rerender(<Dialog onClose={staying} title="Invio" />);
  expect([await stepBack(), await stepBack()]).toEqual([false, false]);
  expect(staying).toHaveBeenCalledTimes(2);
});

it('a menu that closes leaves the page where its command has scrolled it', async () => {
  render(
    <Menu trigger={<Button>Altro</Button>}>
      <MenuItem>Archivia</MenuItem>
    </Menu>,
  );
  const focus = vi.spyOn(button('Altro'), 'focus');
  await userEvent.click(button('Altro'));
  await userEvent.click(screen.getByRole('menuitem', { name: 'Archivia' }));
  await waitFor(() => expect(button('Altro')).toHaveFocus());
  expect(focus.mock.calls).toEqual([[{ preventScroll: true }]]);
});
