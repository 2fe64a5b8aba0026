/*
 * Lays out what a visitor sees under the profile tabs. Optional parts appear only when the visitor
 * is allowed them and the runtime supplies them, some of them on one tab only. The shared tab
 * content sits between these parts and receives the actions and footers built here. Evidence about
 * skills may come from a provider that calls back with its data, so the column is a function and
 * not a finished element.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { RetryNote } from '#ui/states/RetryNote.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabContent, type ProfileTabContentProps } from '../tabs/ProfileTabContent.tsx';
import type {
  AllowedParts,
  ProfileParts,
  ProfileVisit,
  PublicEvidence,
} from '#features/profile/page/runtime.records.ts';

interface VisitorTabProps extends ProfileTabContentProps {
  visit: ProfileVisit;
  parts: ProfileParts;
  allowed: AllowedParts;
}

/** What stands under the tabs of a visitor's page. */
export function VisitorTab({ visit, parts, allowed, ...content }: VisitorTabProps) {
  const { activeTab: tab } = content;
  // The dialog is opened from the skills action but rendered at the end of the column, so its
  // state lives here above both.
  const [isEndorsing, setEndorsing] = useState(false);

  // A skill without a name contributes an empty list, which flatMap removes, so the practical test
  // receives names only.
  const skills = content.sections?.technical_skills?.flatMap(({ name }) => name ?? []) ?? [];
  const skillsAction = allowed.confirmSkills && (
    <Button size="sm" onClick={() => visit.isInteractive() && setEndorsing(true)}>
      Conferma competenze
    </Button>
  );
  const skillsFooter = allowed.practicalTest && (
    <Card as="section" className="flex flex-col items-start gap-3">
      <SectionHeading level={3} text="Valuta una competenza con una prova concordata.">
        Prova pratica
      </SectionHeading>
      {parts.practicalTest?.(visit, 'Proponi una prova', skills)}
    </Card>
  );
  const references = tab === 'experience' && allowed.references && parts.references?.(visit);

  // Called without evidence when no provider exists; SkillProofs is then left out and the tab
  // content gets an undefined query.
  const column = (evidence?: PublicEvidence) => (
    <ProfileColumn>
      {evidence && allowed.evidence && <SkillProofs {...evidence} />}
      {tab === 'posts' && allowed.stories && parts.stories?.(visit)}
      {tab === 'posts' && allowed.posts && parts.posts?.(visit)}
      <ProfileTabContent
        {...content}
        evidenceQuery={evidence}
        skillsAction={skillsAction}
        skillsFooter={skillsFooter}
        referencesContent={references || null}
      />
      {tab === 'profile' && allowed.endorsements && parts.endorsements?.(visit)}
      {/* It stays when the connection ends, and says so: somebody may be writing. */}
      {isEndorsing && visit.active && parts.endorsementsDialog?.(visit, () => setEndorsing(false))}
    </ProfileColumn>
  );
  // The provider is called even when evidence is not allowed and is told so by its second
  // argument. This keeps the column in the same place in the tree when the permission changes.
  return parts.evidence ? parts.evidence(visit, allowed.evidence, column) : column();
}

function SkillProofs({ data, isSuccess, isError, isReading, retry }: PublicEvidence) {
  // A successful read without skills shows nothing, while an error offers a retry and a read still
  // under way shows a loading note.
  if (isSuccess && !data?.skills?.length) return null;
  return (
    <section aria-label="Prove delle competenze">
      {isError ? (
        <RetryNote unasked retryLabel="Riprova prove" busy={isReading} onRetry={retry}>
          Prove non disponibili.
        </RetryNote>
      ) : (
        <Note>
          {isSuccess
            ? 'Le prove collegano le competenze a fonti professionali. La verifica riguarda la fonte.'
            : 'Caricamento prove…'}
        </Note>
      )}
    </section>
  );
}
