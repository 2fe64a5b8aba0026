/*
 * Turns a worker's profile and settings into a finished PDF. Fonts and pictures are fetched
 * together first, because the drawing that follows awaits nothing. One of three templates then
 * draws on a shared pen, and the last step hands over the bytes.
 */
import { renderBrandedCv } from './branded.adapter.ts';
import { coverPixels } from './brandedElements.adapter.ts';
import { renderClassicCv } from './classic.adapter.ts';
import { type CvConfig, type CvProfile, listOf, maxCovers } from './cv.records.ts';
import { loadWideFaces } from './cvFaces.adapter.ts';
import { loadCvImage } from './cvImages.adapter.ts';
import { renderEuropeanCv } from './european.adapter.ts';
import { createPen, needsWideFace, stampCvFooter } from './pen.adapter.ts';

/** Gives the file, not the writer's document: written a second time, that has other bytes. */
export async function renderCvPdf(
  profile: CvProfile,
  config: CvConfig,
  onMissing = () => {},
): Promise<Blob> {
  const { template, sections, contact } = config;
  const isBranded = template === 'quillorant';
  // An empty stored picture also falls through to the URL, which ?? would not allow.
  const address = contact.photo ? profile.profile_image || profile.profile_image_url : null;
  const projects = isBranded && sections.includes('portfolio') ? profile.portfolio_items : [];
  const load = async (from: string | null | undefined, width: number, height: number) => {
    // A profile without a picture is no failure: onMissing runs when an address was given and no
    // image came back, once for each such picture.
    const image = await loadCvImage(from, width, height);
    if (from && !image) onMissing();
    return image;
  };
  // The faces are chosen by searching the whole profile as JSON, so one ș in any field loads them.
  // Covers keep the order of the projects, with an empty place where one failed.
  const [faces, photo, ...covers] = await Promise.all([
    needsWideFace(JSON.stringify(profile)) ? loadWideFaces() : undefined,
    isBranded ? load(address, 700, 700) : load(address, 600, 750),
    ...listOf(projects)
      .slice(0, maxCovers)
      .map(({ image_url }) => load(image_url, coverPixels.width, coverPixels.height)),
  ]);

  const pen = createPen(faces);
  if (isBranded) renderBrandedCv(pen, profile, config, { photo, covers });
  else if (template === 'europeo') renderEuropeanCv(pen, profile, config, photo);
  else renderClassicCv(pen, profile, config, photo);
  // Comes after the template, since each footer states the total number of pages.
  stampCvFooter(pen);
  return pen.doc.output('blob');
}
