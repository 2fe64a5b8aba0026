/*
 * Confirms that the Reel is published and offers two ways on: a link to Home, or another Reel.
 * Closing the dialog counts as choosing another Reel, since onClose and the second button share
 * onAnother.
 */
import { pagePath } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CheckIcon } from '#ui/icons.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';

export function ReelPublishedDialog({ onAnother }: { onAnother(): void }) {
  const title = 'Operazione completata';
  const text = 'Il tuo Flash Reel è stato pubblicato correttamente.';
  // Hidden from assistive technology because Dialog already receives the same words as title and
  // description; otherwise they could be read twice.
  const header = (
    <div aria-hidden className="flex flex-col items-center gap-2 px-6 pt-8 pb-6 text-center">
      <span className="mb-2 grid size-16 place-items-center rounded-full bg-green-tint text-green-ink">
        <CheckIcon className="size-8" />
      </span>
      <p className="text-xl font-bold">{title}</p>
      <p className="text-balance text-muted">{text}</p>
    </div>
  );
  return (
    <Dialog title={title} description={text} header={header} onClose={onAnother}>
      <div className="flex flex-col gap-2 pb-1">
        <Button variant="filled" to={pagePath('Home')}>
          Vedi nel feed
        </Button>
        <Button onClick={onAnother}>Crea un altro Reel</Button>
      </div>
    </Dialog>
  );
}
