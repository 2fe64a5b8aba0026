/*
 * Shows the parts of the evidence catalog that deal with sources: the consents of practical tests,
 * the making of a new link and the links that exist. Each part takes the same catalog and
 * workflow, and builds its own kind of choice around the shared consent editor. Nothing here keeps
 * a copy of the catalog, so a fresh read changes what is listed, offered or removable at the next
 * render. The only state is which skill and source were picked for a new link.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  candidateSources,
  type EvidenceLink,
  evidenceTypeLabels,
  isActiveLink,
  isTestSource,
  linkedSourceKey,
  newLinkValues,
  type OwnerEvidenceCatalog,
  sourceKey,
} from './catalog.records.ts';
import { EvidenceConsentEditor, type EvidenceWorkflow } from './EvidenceConsentEditor.tsx';

interface CatalogProps {
  catalog: OwnerEvidenceCatalog;
  proofs: EvidenceWorkflow;
}

const box = 'flex flex-col gap-4 wrap-anywhere';

/**
 * A catalog of the `profile` scope holds no practical tests, by the rule it is checked with, so
 * nothing is rendered for it.
 */
export function TestConsents({ catalog, proofs }: CatalogProps) {
  // The test's ceiling and eligibility are edited as if they were the visibility and matching
  // choice of a link. No `source` is passed, because the hints about a test's limits would then
  // describe the very values being edited. The notes that come along in `consent` are dropped when
  // the command is built.
  return catalog.sources.filter(isTestSource).map((test) => (
    <Card key={test.id} as="section" aria-label={`Consensi ${test.title}`} className={box}>
      <h4 className="font-semibold">{test.title}: consensi della prova</h4>
      <EvidenceConsentEditor
        proofs={proofs}
        subject={test.id}
        label="consensi della prova"
        read={{
          ...newLinkValues,
          visibility: test.visibility_ceiling,
          use_for_matching: test.matching_eligible,
        }}
        choiceOf={(consent) => ({ ...consent, action: 'practical', source_id: test.id })}
      />
    </Card>
  ));
}

export function NewLink({ catalog, proofs }: CatalogProps) {
  // Holds keys rather than objects, since the catalog can be replaced by a newer read while the
  // picks stay.
  const [picked, setPicked] = useState({ skill: '', source: '' });
  const { skills } = catalog;
  const skill = skills.find(({ key }) => key === picked.skill) ?? skills[0];
  const sources = skill ? candidateSources(catalog, skill.key) : [];
  // A pick that is no longer on offer falls back to the first candidate. With sources A and B,
  // once A is linked and the catalog is read again, A is no candidate any more and B is shown.
  // Without candidates this is undefined, and a sentence takes the place of the editor.
  const source = sources.find((one) => sourceKey(one) === picked.source) ?? sources[0];
  // The editor's `key` joins skill and source, so picking another pair mounts a new editor.
  // Without it, switches set for one source would carry over to the next. Both selects are
  // disabled during a save, which keeps the pair on screen the one being saved.
  return (
    <Card as="section" aria-label="Competenza e fonte" className={box}>
      <h4 className="font-semibold">Competenza e fonte</h4>
      {skill && (
        <Select
          label="Competenza"
          aria-label="Competenza da collegare"
          disabled={proofs.saving}
          value={skill.key}
          onChange={({ target }) => setPicked({ skill: target.value, source: '' })}
        >
          {skills.map(({ key, name }) => (
            <option key={key} value={key}>
              {name}
            </option>
          ))}
        </Select>
      )}
      {skill && source ? (
        <>
          <Select
            label="Fonte"
            aria-label="Fonte da collegare"
            disabled={proofs.saving}
            value={sourceKey(source)}
            onChange={({ target }) => setPicked({ skill: skill.key, source: target.value })}
          >
            {sources.map((one) => (
              <option key={sourceKey(one)} value={sourceKey(one)}>
                {evidenceTypeLabels[one.type]} — {one.title}
              </option>
            ))}
          </Select>
          <EvidenceConsentEditor
            key={`${skill.key} ${sourceKey(source)}`}
            {...{ proofs, source }}
            withNotes
            // A note stays with the source that it was written for.
            subject={`new ${skill.key} ${sourceKey(source)}`}
            label="nuovo collegamento"
            read={newLinkValues}
            choiceOf={(values) => ({
              ...values,
              action: 'link',
              skill_key: skill.key,
              evidence_type: source.type,
              source_id: source.id,
            })}
          />
        </>
      ) : (
        <p className="text-muted">
          {skill
            ? 'Nessuna nuova fonte disponibile per questa competenza.'
            : 'Aggiungi una competenza nel profilo per collegare una prova.'}
        </p>
      )}
    </Card>
  );
}

export function LinkedSources(props: CatalogProps) {
  // Revoked and rejected links are left out here, and their sources can be offered again as new
  // ones.
  const links = props.catalog.links.filter(isActiveLink);
  return (
    <>
      <SectionHeading
        level={3}
        className="mt-2"
        text={links.length === 0 && 'Nessuna fonte collegata.'}
      >
        2. Fonti collegate
      </SectionHeading>
      {links.map((link) => (
        <LinkedSource key={link.id} link={link} {...props} />
      ))}
    </>
  );
}

function LinkedSource({ catalog, proofs, link }: CatalogProps & { link: EvidenceLink }) {
  // Undefined when the source has left the catalog though its link is still there.
  const source = catalog.sources.find((one) => sourceKey(one) === linkedSourceKey(link));
  const isDeclared = catalog.skills.some(({ key }) => key === link.skill_key);
  const type = evidenceTypeLabels[link.evidence_type];
  // Rests on the computed `verified`, not on the stored status alone: a link with status
  // `verified` but no independent basis gets the second text.
  const standing = link.verified
    ? 'Verifica indipendente della fonte disponibile'
    : 'Fonte collegata · non equivale a verifica';
  // Kept apart because both branches below need it: beside the save button when the link can be
  // edited, and alone when its skill or source is gone. Unlinking is the one link command still
  // accepted in the latter case.
  const removal = (
    <Button
      variant="plain"
      tone="red"
      disabled={proofs.isLocked}
      onClick={() => void proofs.mutate({ action: 'unlink', link_id: link.id })}
    >
      Rimuovi collegamento {type}
    </Button>
  );
  // Editing needs both the source and the skill, just as the command builder demands for an
  // update. If both are missing, the note names the source.
  return (
    <Card as="section" aria-label={`Collegamento ${link.skill_name} ${type}`} className={box}>
      <div>
        <h4 className="font-semibold">
          {link.skill_name} — {source?.title ?? 'Fonte non disponibile'}
        </h4>
        <p className={link.verified ? 'text-xs text-green-ink' : 'text-xs text-muted'}>
          {standing} · {type}
        </p>
      </div>
      {source && isDeclared ? (
        <EvidenceConsentEditor
          {...{ proofs, source }}
          withNotes
          subject={link.id}
          label={`collegamento ${type}`}
          read={link}
          choiceOf={(values) => ({ ...values, action: 'update', link_id: link.id })}
        >
          {removal}
        </EvidenceConsentEditor>
      ) : (
        <>
          <Note>
            {source ? 'La competenza' : 'La fonte'} non è più nel tuo profilo: nessuno vede questo
            collegamento, e puoi solo rimuoverlo.
          </Note>
          {removal}
        </>
      )}
    </Card>
  );
}
