/*
 * Turns a worker's career goals and availability into the texts of an `OfferCard` and picks the
 * one control in its header. Engagement types and work modes come from the profile, while days,
 * hours, pay and place come from the availability. Either source may be null or absent, and the
 * text helpers then receive undefined.
 */
import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AgendaIcon, AgreementIcon, EditIcon, FreelanceIcon, PayIcon } from '#ui/icons.ts';
import type { Availability, WorkerProfile } from '../page/profile.records.ts';
import { OfferCard } from './OfferCard.tsx';
import {
  collaborationStatus,
  engagementTypeLabels,
  isRemoteOnly,
  labelListText,
  placeText,
  preferredDaysText,
  preferredHoursText,
  salaryText,
  workModesText,
} from './offers.records.ts';

interface CollaborationCardProps {
  profile?: Pick<WorkerProfile, 'career_goals'> | null;
  availability?: Availability | null;
  isOwner?: boolean;
  onEdit?: () => void;
  /** For a page without a `proposalAction`. Ours have one. */
  canPropose?: boolean;
  onPropose?: () => void;
  proposalAction?: ReactNode;
  presentationOnly?: boolean;
}

/** On which terms a worker would take a contract. */
export function CollaborationCard(props: CollaborationCardProps) {
  // Without the empty object, destructuring would throw for a worker who has no career goals.
  const { engagement_types: types, work_modes: modes } = props.profile?.career_goals ?? {};
  // These also supply the place and distance, unless the modes are remote only: then a saved
  // location is not shown.
  const preferences = props.availability?.preferences;
  const engagements = labelListText(types, engagementTypeLabels, 'Da indicare', 'Tutti i rapporti');
  return (
    <OfferCard
      title="Collaborazioni"
      text="Contratti e opportunità professionali"
      action={actionOf(props)}
      tiles={[
        { icon: AgreementIcon, label: 'Rapporto', value: engagements },
        { icon: FreelanceIcon, label: 'Modalità', value: workModesText(modes) },
        {
          icon: AgendaIcon,
          label: 'Disponibilità preferita',
          value: preferredDaysText(preferences),
          note: preferredHoursText(preferences),
        },
        { icon: PayIcon, label: 'Retribuzione', value: salaryText(preferences) },
      ]}
      status={collaborationStatus(props.availability)}
      place={
        isRemoteOnly(modes)
          ? 'Nessun vincolo geografico'
          : placeText(preferences?.preferred_location, preferences?.max_distance_km)
      }
      presentationOnly={props.presentationOnly}
    />
  );
}

/**
 * An owner with `onEdit` gets the edit button, whatever else was passed. Otherwise
 * `proposalAction` comes first, and only null or undefined gives way to the plain button: passing
 * false shows no control at all.
 */
function actionOf(props: CollaborationCardProps): ReactNode {
  const { isOwner, onEdit, proposalAction, canPropose, onPropose } = props;
  if (isOwner && onEdit) {
    const label = 'Modifica collaborazioni';
    return <IconButton icon={EditIcon} label={label} variant="soft" onClick={onEdit} />;
  }
  // Takes both the permission and a handler, so a button that does nothing is not drawn.
  const propose = canPropose && onPropose && (
    <Button size="sm" onClick={onPropose}>
      Proponi
    </Button>
  );
  return proposalAction ?? propose;
}
