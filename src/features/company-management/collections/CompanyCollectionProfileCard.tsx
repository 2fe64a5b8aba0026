/*
 * Shows a company's projects or needs as a card on the profile page, fed by the same editor object
 * that the management view uses. The card draws the frame and the edit button, and `Items` picks
 * what fills it from the editor's phase: a skeleton, an error with retry, a carousel or an empty
 * notice. Nothing is changed from here; `onManage` leaves that to the caller.
 */
import {
  CompanyEmptyNotice,
  CompanyNeedsOwnerNotice,
} from '#features/company-profile/sections/CompanyCardPieces.tsx';
import {
  CompanyNeedsCarousel,
  CompanyProjectsCarousel,
} from '#features/company-profile/sections/CompanyCarousels.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { PortfolioIcon, SearchIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import type { CollectionKind } from './collection.records.ts';
import { collectionTexts } from './collectionTexts.records.ts';
import type { CollectionEditor } from './useCompanyCollection.ts';

interface CardProps {
  kind: CollectionKind;
  editor: CollectionEditor;
  onManage?: () => void;
}

/** On the team's own view of the page: with the private and retired items too. */
export function CompanyCollectionProfileCard(props: CardProps) {
  const { kind, editor, onManage } = props;
  const { anchor, card } = collectionTexts[kind];
  // The button needs three things at once: loaded data, the right to manage and a handler. Leaving
  // out `onManage` therefore gives a card without it, even for an owner.
  return (
    <SectionCard
      id={anchor}
      icon={kind === 'projects' ? PortfolioIcon : SearchIcon}
      title={card.label}
      text={card.description}
      action={
        editor.phase === 'ready' &&
        editor.data?.can_manage &&
        onManage && (
          <Button size="sm" onClick={onManage}>
            Modifica
          </Button>
        )
      }
    >
      <Items {...props} />
    </SectionCard>
  );
}

function Items({ kind, editor: { phase, data, refreshing, refresh }, onManage }: CardProps) {
  if (phase === 'waiting' || phase === 'loading') {
    return (
      <Loading label="Caricamento contenuti aziendali" className="flex flex-col gap-2">
        <Skeleton className="h-5 w-1/2" />
        <Skeleton className="h-16" />
        <Skeleton className="h-7 w-2/3" />
      </Loading>
    );
  }
  // Catches each remaining phase, and also a ready phase without data, so the code below can read
  // `data` without a check.
  if (phase !== 'ready' || !data) {
    return (
      <ErrorBox unasked busy={refreshing} onRetry={() => void refresh()}>
        Contenuti non disponibili al momento.
      </ErrorBox>
    );
  }
  // A missing list counts as empty and leads to the notice, not to the error box.
  const items = data[kind] ?? [];
  if (kind === 'needs') {
    return items.length > 0 ? (
      <CompanyNeedsCarousel items={items} />
    ) : (
      <CompanyNeedsOwnerNotice isOwner={data.can_manage} onManage={onManage} />
    );
  }
  if (items.length > 0) return <CompanyProjectsCarousel items={items} />;
  // `canManage` also asks for a handler here, so the notice is not told that it can offer an
  // action that leads nowhere.
  return (
    <CompanyEmptyNotice
      text="Nessun progetto pubblicato"
      canManage={data.can_manage && Boolean(onManage)}
      onManage={onManage}
      label="Aggiungi un progetto"
    />
  );
}
