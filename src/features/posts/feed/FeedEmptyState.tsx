/*
 * Fills a feed tab that has no posts. `EmptyFeed` picks the icon, words and action by tab, and
 * `FeedEmptyState` lays them out and decides whether there is a button.
 */
import { useNavigate } from 'react-router';
import { Button } from '#ui/Button.tsx';
import { Empty } from '#ui/Empty.tsx';
import { EditIcon, type Icon, PeopleIcon } from '#ui/icons.ts';
import type { FeedTab } from './feedQueries.adapter.ts';

interface FeedEmptyStateProps {
  icon: Icon;
  title: string;
  description: string;
  actionLabel?: string;
  onAction?(): void;
}

/**
 * The button needs both `actionLabel` and `onAction`; with only one of them the text stands alone.
 */
export function FeedEmptyState(props: FeedEmptyStateProps) {
  const { icon, title, description, actionLabel, onAction } = props;
  return (
    <Empty
      icon={icon}
      title={title}
      text={description}
      action={actionLabel && onAction && <Button onClick={onAction}>{actionLabel}</Button>}
      className="ql-rise"
    />
  );
}

/** A tab without posts, with the way to get some. */
export function EmptyFeed({ tab }: { tab: FeedTab }) {
  const navigate = useNavigate();
  // Looked up at each render. When the element is not there, `onAction` is undefined and the
  // button is left out, although its label is still passed.
  const composer = document.getElementById('vesk-composer');
  // Any tab other than 'following' gets the community text and the way to the composer.
  if (tab === 'following') {
    return (
      <FeedEmptyState
        icon={PeopleIcon}
        title="Costruisci il tuo feed"
        description="Qui vedrai soltanto i contenuti dei tuoi collegamenti. Collegati con persone e aziende per creare un feed personalizzato."
        actionLabel="Scopri persone"
        onAction={() => void navigate('/Network')}
      />
    );
  }
  return (
    <FeedEmptyState
      icon={EditIcon}
      title="La community aspetta contenuti"
      description="Condividi idee, lavori, progressi o esperienze. I tuoi contenuti appariranno qui."
      actionLabel="Crea un post"
      onAction={
        composer
          ? () => composer.scrollIntoView({ behavior: 'smooth', block: 'center' })
          : undefined
      }
    />
  );
}
