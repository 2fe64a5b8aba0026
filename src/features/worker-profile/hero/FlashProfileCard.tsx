/*
 * Turns a worker's Flash profile into the texts of an `OfferCard` and picks the control in its
 * header. It differs from the collaboration card in taking everything from the availability and in
 * asking for `brief`, which cuts long values.
 */
import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { EditIcon, FlashIcon, PayIcon, ProfessionalIcon, TimeIcon } from '#ui/icons.ts';
import type { Availability } from '../page/profile.records.ts';
import { OfferCard } from './OfferCard.tsx';
import { flashStatus, flashTexts } from './offers.records.ts';

interface FlashProfileCardProps {
  availability?: Availability | null;
  isOwner?: boolean;
  onEditFlash?: () => void;
  /** For a page without a `proposalAction`. Ours have one. */
  canProposeFlash?: boolean;
  onProposeFlash?: () => void;
  proposalAction?: ReactNode;
  presentationOnly?: boolean;
}

/** What a worker can do at short notice. */
export function FlashProfileCard(props: FlashProfileCardProps) {
  // One call yields the four tile values and the place. Without an availability it is given
  // undefined, and the card is still drawn in full.
  const texts = flashTexts(props.availability?.flash_profile);
  return (
    <OfferCard
      title="Lavori Flash"
      text="Quello che posso fare subito"
      action={actionOf(props)}
      brief
      tiles={[
        { icon: FlashIcon, label: 'Attività Flash', value: texts.activities },
        { icon: PayIcon, label: 'Tariffa Flash', value: texts.rate },
        { icon: TimeIcon, label: 'Preavviso Flash', value: texts.notice },
        { icon: ProfessionalIcon, label: 'Esperienza Flash', value: texts.experience },
      ]}
      status={flashStatus(props.availability)}
      place={texts.place}
      presentationOnly={props.presentationOnly}
    />
  );
}

/**
 * The owner's edit button comes before everything else. An owner without `onEditFlash` falls
 * through to the same choice as a visitor: `proposalAction` unless it is null or undefined, then
 * the plain button.
 */
function actionOf(props: FlashProfileCardProps): ReactNode {
  const { isOwner, onEditFlash, proposalAction, canProposeFlash, onProposeFlash } = props;
  if (isOwner && onEditFlash) {
    const label = 'Modifica profilo Flash';
    return <IconButton icon={EditIcon} label={label} variant="soft" onClick={onEditFlash} />;
  }
  // With the flag or the handler missing this is a falsy value, which React draws as nothing.
  const propose = canProposeFlash && onProposeFlash && (
    <Button size="sm" icon={FlashIcon} onClick={onProposeFlash}>
      Proponi Flash
    </Button>
  );
  return proposalAction ?? propose;
}
