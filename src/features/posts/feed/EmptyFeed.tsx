import { useNavigate } from 'react-router';
import { Button } from '#ui/commands/Button.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { EditIcon, PeopleIcon } from '#ui/icons.ts';
import type { FeedTab } from './feedQueries.adapter.ts';

/** A tab without posts, with the way to get some. */
export function EmptyFeed({ tab }: { tab: FeedTab }) {
  const navigate = useNavigate();
  // Its picture, which stands in until its code is there, is another element.
  const findComposer = () => document.getElementById('vesk-composer');
  function showComposer(): void {
    const composer = findComposer();
    composer?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    // On a tall screen it is in sight already, and nothing would seem to happen.
    composer?.querySelector('textarea')?.focus({ preventScroll: true });
  }
  if (tab === 'following') {
    return (
      <Empty
        icon={PeopleIcon}
        title="Costruisci il tuo feed"
        text="Qui vedrai soltanto i contenuti dei tuoi collegamenti. Collegati con persone e aziende per creare un feed personalizzato."
        action={<Button onClick={() => void navigate('/Network')}>Scopri persone</Button>}
        className="ql-rise"
      />
    );
  }
  return (
    <Empty
      icon={EditIcon}
      title="La community aspetta contenuti"
      text="Condividi idee, lavori, progressi o esperienze. I tuoi contenuti appariranno qui."
      action={findComposer() && <Button onClick={showComposer}>Crea un post</Button>}
      className="ql-rise"
    />
  );
}
