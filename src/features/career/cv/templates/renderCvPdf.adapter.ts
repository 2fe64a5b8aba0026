import { renderBrandedCv } from './branded.adapter.ts';
import { coverPixels } from './brandedElements.adapter.ts';
import { renderClassicCv } from './classic.adapter.ts';
import { type CvConfig, type CvProfile, listOf, maxCovers } from './cv.records.ts';
import { loadWideFaces } from './cvFaces.adapter.ts';
import { loadCvImage, loadCvPortrait } from './cvImages.adapter.ts';
import { renderEuropeanCv } from './european.adapter.ts';
import { createPen, needsWideFace, stampCvFooter } from './pen.adapter.ts';

/** Gives the file, not the writer's document: written a second time, that has other bytes. */
export async function renderCvPdf(profile: CvProfile, config: CvConfig): Promise<Blob> {
  const { template, sections, contact } = config;
  const isBranded = template === 'quillorant';
  const address = contact.photo ? profile.profile_image || profile.profile_image_url : null;
  const projects = isBranded && sections.includes('portfolio') ? profile.portfolio_items : [];
  const [faces, photo, ...covers] = await Promise.all([
    needsWideFace(JSON.stringify(profile)) ? loadWideFaces() : undefined,
    isBranded ? loadCvImage(address, 700, 700) : loadCvPortrait(address),
    ...listOf(projects)
      .slice(0, maxCovers)
      .map(({ image_url }) => loadCvImage(image_url, coverPixels.width, coverPixels.height)),
  ]);

  const pen = createPen(faces);
  if (isBranded) renderBrandedCv(pen, profile, config, { photo, covers });
  else if (template === 'europeo') renderEuropeanCv(pen, profile, config, photo);
  else renderClassicCv(pen, profile, config, photo);
  stampCvFooter(pen);
  return pen.doc.output('blob');
}
