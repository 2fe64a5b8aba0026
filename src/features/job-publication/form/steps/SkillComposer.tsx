/*
 * Lets the user build the list of skills by typing, pasting or picking suggestions, and shows the
 * chosen ones as removable chips. The list is stored in the form as one text,
 * `required_skills_text`, and is parsed again at each render; the word being typed is a separate
 * value, `skillDraft`. Typed and suggested skills both go through `publication.addSkills`, while
 * removal rebuilds the text from the skills that remain.
 */
import { plain } from '#core/data/plain.ts';
import { useDeferredValue, useMemo, useRef } from 'react';
import { joinWords } from '#core/data/writtenLists.ts';
import { FieldLabel } from '#features/job-publication/form/fields.tsx';
import {
  usePublication,
  useTextField,
  useValues,
} from '#features/job-publication/form/usePublication.ts';
import { findJobCategory } from '#features/job-publication/rules/categories.records.ts';
import {
  longestSkill,
  maxRequiredSkills,
  parseSkillList,
  skillHashtag,
  skillLength,
} from '#features/job-publication/rules/skills.records.ts';
import { suggestJobSkills } from '#features/job-publication/rules/suggestions.records.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { pasteList } from '#ui/forms/pasteList.ts';
import { AddIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';

export function SkillComposer({ optional }: { optional: boolean }) {
  // Kept whole rather than destructured, because the local `addSkills` below has the same name as
  // the method it calls.
  const publication = usePublication();
  // The `onChange` that comes with this hook is left out on purpose of the binding: what is typed
  // belongs to the draft, and must not overwrite the stored list.
  const { name, value, error } = useTextField('required_skills_text');
  // Being a form value and not local state, a half-typed skill survives this component leaving the
  // screen.
  const { skillDraft } = useValues('skillDraft');
  const input = useRef<HTMLInputElement>(null);
  const skills = parseSkillList(value);
  // Disables the add button once the parsed list holds exactly the maximum.
  const isFull = skills.length === maxRequiredSkills;

  // Shared by the keys, the add button and the suggestions. Pressing a button moves the focus
  // away, so it is brought back to the input for the next skill.
  function addSkills(text: string): void {
    publication.addSkills(text);
    input.current?.focus();
  }

  return (
    <div className="flex flex-col gap-3">
      <Field
        ref={input}
        name={name}
        label={
          <FieldLabel optional={optional}>
            {optional ? 'Competenze utili' : 'Competenze richieste'}
          </FieldLabel>
        }
        aria-label="Aggiungi una competenza"
        placeholder="Aggiungi una competenza"
        autoComplete="off"
        value={skillDraft}
        maxLength={longestSkill}
        countOf={skillLength}
        error={error}
        onChange={({ target }) => publication.change({ skillDraft: target.value })}
        onPaste={pasteList}
        onKeyDown={(event) => {
          // Typing 'Excel,' adds 'Excel': the comma ends the skill just as Enter does. Preventing
          // the default keeps the comma out of the field and keeps Enter from submitting an
          // enclosing form.
          if (event.key !== 'Enter' && event.key !== ',') return;
          event.preventDefault();
          addSkills(skillDraft);
        }}
        end={
          <IconButton
            icon={AddIcon}
            label="Aggiungi competenza"
            disabled={isFull || !skillDraft.trim()}
            onClick={() => addSkills(skillDraft)}
          />
        }
      />
      {skills.length > 0 && (
        <ul aria-label="Competenze aggiunte" className="flex flex-wrap gap-2">
          {skills.map((skill) => (
            <li key={skill} className="max-w-full">
              <Chip
                tone="sky"
                removeLabel={`Rimuovi ${skill}`}
                onRemove={() =>
                  publication.change({
                    required_skills_text: joinWords(skills.filter((other) => other !== skill)),
                  })
                }
              >
                {skillHashtag(skill)}
              </Chip>
            </li>
          ))}
        </ul>
      )}
      <SkillSuggestions chosen={skills} onAdd={addSkills} />
    </div>
  );
}

function SkillSuggestions({ chosen, onAdd }: { chosen: string[]; onAdd(skill: string): void }) {
  // Title and description change with each keystroke and are deferred below; the category is used
  // as it is.
  const { category, ...typed } = useValues('title', 'description', 'category');
  const title = useDeferredValue(typed.title);
  const description = useDeferredValue(typed.description);
  // The deferred strings keep their old value during the urgent render, so the memo is reused and
  // typing does not wait for the suggestions.
  const suggested = useMemo(
    () => suggestJobSkills({ title, description, category }),
    [title, description, category],
  );
  // Both sides are compared through `plain`, so a chosen skill is not offered again merely because
  // it is written in another form that `plain` reduces to the same text.
  const taken = chosen.map(plain);
  const left = suggested.filter((skill) => !taken.includes(plain(skill)));
  // With no suggestion, or all of them taken, the heading goes too.
  if (left.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <p className="truncate text-xs text-muted">
        Suggerimenti per {title.trim() || findJobCategory(category)?.fullLabel || 'il ruolo'}
      </p>
      <div className="flex flex-wrap gap-2">
        {left.map((skill) => (
          <Chip key={skill} icon={AddIcon} onClick={() => onAdd(skill)}>
            {skillHashtag(skill)}
          </Chip>
        ))}
      </div>
    </div>
  );
}
