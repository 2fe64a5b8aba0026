/*
 * Shows one endorsement with its facts and the buttons for what can be done with it. The list mode
 * and the status decide which buttons appear, then allowsStep decides which of them are enabled. A
 * click only hands its step to onStep: the card sends nothing and keeps no state.
 */
import { Button, type ButtonProps } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type EndorsementMode,
  endorsementStatusLabels,
  hasItsSource,
  isStanding,
  type SkillEndorsement,
} from './endorsement.records.ts';
import { allowsStep, type EndorsementStep } from './endorsementCommands.records.ts';

type Offer = [label: string, step: EndorsementStep, look?: ButtonProps];

const ending: ButtonProps = { variant: 'outline', tone: 'red' };

/**
 * The sending side can only withdraw; the receiving side decides and sets visibility. An approved
 * public endorsement in list_incoming gives the single offer 'Rendi privata', with is_public
 * false.
 */
function offersFor(endorsement: SkillEndorsement, mode: EndorsementMode): Offer[] {
  const { status, is_public } = endorsement;
  if (!isStanding(endorsement)) return [];
  if (mode !== 'list_incoming') return [['Ritira conferma', { action: 'revoke' }, ending]];
  if (status === 'approved') {
    const label = is_public ? 'Rendi privata' : 'Rendi pubblica';
    return [[label, { action: 'set_visibility', is_public: !is_public }]];
  }
  // Only pending is left here: isStanding stopped rejected and revoked ones, and approved returned
  // above.
  return [
    ['Accetta privata', { action: 'moderate', decision: 'approved', is_public: false }],
    ['Accetta pubblica', { action: 'moderate', decision: 'approved', is_public: true }],
    ['Rifiuta conferma', { action: 'moderate', decision: 'rejected', is_public: false }, ending],
  ];
}

interface EndorsementCardProps {
  endorsement: SkillEndorsement;
  mode: EndorsementMode;
  mayAct: boolean;
  isLocked: boolean;
  onStep(step: EndorsementStep): void;
}

export function EndorsementCard(props: EndorsementCardProps) {
  const { endorsement, mode, mayAct, isLocked, onStep } = props;
  const isAuthored = mode === 'list_authored';
  // Authored lists carry a null skill_name, so the key is shown there.
  const skill = endorsement.skill_name || endorsement.skill_key;
  const facts = [
    isAuthored ? 'La tua conferma' : endorsement.author.name,
    endorsementStatusLabels[endorsement.status],
    endorsement.is_public ? 'Pubblica' : 'Privata',
  ];
  // An offer the state forbids stays in view but disabled. For a pending endorsement whose source
  // is gone, both ways to accept are disabled while 'Rifiuta conferma' still works.
  const offers = mayAct ? offersFor(endorsement, mode) : [];
  return (
    <Card
      as="article"
      aria-label={`Conferma ${skill}`}
      className="flex flex-col gap-3 wrap-anywhere"
    >
      <div>
        <h4 className="font-semibold first-letter:uppercase">{skill}</h4>
        <p className="text-xs text-muted">{facts.join(' · ')}</p>
      </div>
      {endorsement.comment && <p className="whitespace-pre-line">{endorsement.comment}</p>}
      {!isAuthored && !hasItsSource(endorsement) && (
        <Note>Fonte non più disponibile: non utilizzabile come conferma pubblica.</Note>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        {offers.map(([label, step, look]) => (
          <Button
            key={label}
            size="sm"
            final
            {...look}
            disabled={isLocked || !allowsStep(endorsement, step)}
            onClick={() => onStep(step)}
          >
            {label}
          </Button>
        ))}
      </div>
    </Card>
  );
}
