/*
 * Shows what experience and skills a job asks for, inside its detail. Each part appears only if
 * the job has data for it, except that an empty skill list is replaced by a sentence saying so.
 */
import { counted } from '#core/display/format.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { JobDetails } from '../announcement/job.records.ts';

const experienceTexts = new Map([
  ['required', 'Esperienza richiesta'],
  ['preferred', 'Esperienza preferibile'],
  ['not_required', 'Esperienza non richiesta'],
]);

export function JobExperienceSection({ job }: { job: JobDetails | null | undefined }) {
  if (!job) return null;
  // A missing or unknown requirement finds no text, and then the whole line is left out, the years
  // included.
  const experience = experienceTexts.get(job.experience_requirement ?? '');
  // Missing years count as 0, which hides the "almeno" part; 2 would add "almeno 2" and the
  // plural.
  const years = job.min_experience_years ?? 0;
  // Skills come as plain names or as records. A name is wrapped into a record so that the list
  // below has one shape; having no `is_mandatory`, it reads as "preferibile".
  const skills = (job.required_skills ?? []).map((skill) =>
    typeof skill === 'string' ? { skill_name: skill } : skill,
  );
  return (
    <section className="flex flex-col gap-2">
      <SectionHeading level={3}>Esperienza e competenze</SectionHeading>
      {experience && (
        <p>
          {experience}
          {years > 0 && ` · almeno ${counted(years, 'anno', 'anni')}`}
        </p>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        {job.training_provided && <Chip tone="green">Formazione prevista</Chip>}
        {job.open_to_junior && <Chip tone="green">Aperto a junior</Chip>}
        {job.open_to_career_switcher && <Chip tone="green">Aperto a chi cambia settore</Chip>}
      </div>
      {skills.length === 0 && <p className="text-muted">Nessuna competenza specifica indicata.</p>}
      <ul className="flex flex-col gap-1 text-muted empty:hidden">
        {skills.map((skill, index) => (
          <li key={`${skill.skill_name} ${index}`}>
            <b className="font-semibold text-text">{skill.skill_name}</b>
            {skill.required_level && ` · ${skill.required_level}`}
            {skill.is_mandatory ? ' · obbligatoria' : ' · preferibile'}
            {skill.learnable_on_job && ' · apprendibile sul lavoro'}
          </li>
        ))}
      </ul>
    </section>
  );
}
