/*
 * Checks that one picture whose address can't be had doesn't stop the drawing or cost the CV its
 * other pictures.
 */
import { expect, it, vi } from 'vitest';
import { defaultCvConfig } from '../templates/cv.records.ts';
import { drawCv } from './cvDrawing.adapter.ts';

vi.mock('../templates/renderCvPdf.adapter.ts', () => ({
  renderCvPdf: async (profile: object) => new Blob([JSON.stringify(profile)]),
}));

it('draws the CV without a photo whose address is refused, and keeps the covers', async () => {
  const file = await drawCv(
    {
      accountId: 'sara',
      imageService: {
        async resolveProfileMedia({ id }) {
          if (id === 'photo') throw new Error('gone');
          return { url: `https://media.example/${id}` };
        },
      },
    },
    { id: 'w', profile_image_asset_id: 'photo', portfolio_items: [{ image_asset_id: 'cover' }] },
    defaultCvConfig,
  );
  const drawn = JSON.parse(await file.text());
  expect(drawn.profile_image).toBeUndefined();
  expect(drawn.portfolio_items).toMatchObject([{ image_url: 'https://media.example/cover' }]);
});
