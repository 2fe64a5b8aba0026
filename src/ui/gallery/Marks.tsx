/*
 * Shows the small marks: avatars with and without picture, ring or presence dot, chips, status
 * pills, count badges and the dots of every tone. Just the chips react. One row of them chooses a
 * single label, the other loses the chip that is removed, and both are drawn again from the state
 * held here.
 */
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Dot } from '#ui/marks/Dot.tsx';
import { PlaceIcon, TimeIcon } from '../icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { StoryRing } from '#ui/marks/StoryRing.tsx';
import { useState } from 'react';
import { type Tone, tinted } from '../tones.ts';
import { picture } from './samples.ts';

/**
 * The dots at the end come from the keys of `tinted`, so a tone added there appears here by
 * itself. `Object.keys` gives plain strings, hence the cast to `Tone[]`.
 */
export function Marks() {
  // Holds the label itself, so one of the three is selected at any time. Pressing the selected one
  // stores the same label again: it can't be switched off.
  const [chosen, setChosen] = useState('Tutti');
  // Each text is also the key of its chip and what removal goes by, so the entries must differ:
  // two equal ones would vanish together. Removing 'CNC' leaves the first two in their order. The
  // filter makes a new array, without which React would see no change. Once all are removed, the
  // row still has “Part-time”, which is not in this state.
  const [skills, setSkills] = useState(['Saldatura TIG', 'Lettura del disegno tecnico', 'CNC']);
  return (
    <>
      <div className="flex flex-wrap items-end gap-4">
        <Avatar name="Giulia Ferri" size={28} />
        <Avatar name="Marco Conti" image={picture} />
        <Avatar name="Giulia Ferri" size={54} online />
        <Avatar name="Officine Riva" image="/nessuna.png" size={54} />
        <span className="relative p-1.5">
          <StoryRing active />
          <Avatar name="Marco Conti" image={picture} size={84} className="block" />
        </span>
        <span className="relative p-1.5">
          <StoryRing />
          <Avatar name="Sara Neri" size={84} online dot="left" className="block" />
        </span>
      </div>
      <div className="flex flex-wrap gap-2">
        {['Tutti', 'Non letti', 'Da gestire'].map((label) => (
          <Chip key={label} selected={label === chosen} onClick={() => setChosen(label)}>
            {label}
          </Chip>
        ))}
        <Chip icon={PlaceIcon} onClick={() => {}} disabled>
          Vicino a me
        </Chip>
      </div>
      <div className="flex flex-wrap gap-2">
        {skills.map((skill) => (
          <Chip
            key={skill}
            tone="sky"
            removeLabel={`Rimuovi ${skill}`}
            onRemove={() => setSkills(skills.filter((other) => other !== skill))}
          >
            {skill}
          </Chip>
        ))}
        <Chip>Part-time</Chip>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <StatusPill tone="green">Aperto</StatusPill>
        <StatusPill tone="amber" icon={TimeIcon}>
          In attesa
        </StatusPill>
        <StatusPill tone="red">Rifiutato</StatusPill>
        <StatusPill tone="sky">Novità</StatusPill>
        <StatusPill>Concluso</StatusPill>
        <CountBadge count={3} label="da leggere" />
        <CountBadge count={120} />
      </div>
      <div className="flex flex-wrap gap-3">
        {(Object.keys(tinted) as Tone[]).map((tone) => (
          <span key={tone} className="flex items-center gap-1.5">
            <Dot tone={tone} /> {tone}
          </span>
        ))}
      </div>
    </>
  );
}
