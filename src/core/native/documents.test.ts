/*
 * Checks how documents are named and opened, with a fake platform in place of the device, so that
 * the browser and phone paths both run without plugins. The mocks record which step was reached:
 * new tab, download, viewer or delete.
 */
import { expect, it, vi } from 'vitest';
import { documentExtension, documentFileName, openDocumentWith } from './documents.ts';

const url = 'https://example.com/diploma.PNG?token=1';
const platformOf = (isNative: boolean) => ({
  // `mkdir` always rejects here, so the phone test also proves that an existing folder does not
  // stop an opening.
  isNative: () => isNative,
  files: {
    mkdir: vi.fn().mockRejectedValue(new Error('exists')),
    getUri: async ({ path }: { path: string }) => ({ uri: `file:///${path}` }),
    deleteFile: vi.fn().mockResolvedValue(undefined),
  },
  transfer: { downloadFile: vi.fn().mockResolvedValue({}) },
  viewer: { openDocumentFromLocalPath: vi.fn().mockResolvedValue(undefined) },
  openWindow: vi.fn(),
});

it('makes a safe file name of any title and address', () => {
  const names = ['Laurea in Économie 1', '../../', 'a'.repeat(60)].map(documentFileName);
  expect(names).toEqual(['Laurea-in-Economie-1', 'documento', 'a'.repeat(48)]);
  // Nine characters exceed the eight allowed for an extension, and text that is no address has no
  // path: both end as `.pdf`.
  const endings = [url, 'https://example.com/a.ninechars', 'no address'].map(documentExtension);
  expect(endings).toEqual(['.png', '.pdf', '.pdf']);
});

it('opens web addresses in a new tab, and nothing that could run code', async () => {
  const browser = platformOf(false);
  await openDocumentWith(browser, url);
  await expect(openDocumentWith(browser, 'javascript:alert(1)')).rejects.toThrow('INVALID');
  expect(browser.openWindow.mock.calls).toEqual([[url]]);
});

it('hands a download to the viewer, or deletes it when the caller has left', async () => {
  const phone = platformOf(true);
  await openDocumentWith(phone, url, 'Diploma 1');
  expect(phone.viewer.openDocumentFromLocalPath).toHaveBeenCalledWith({
    path: expect.stringMatching(/quillorant-viewer\/Diploma-1-[\w-]{36}\.png$/),
  });
  expect(phone.files.deleteFile).not.toHaveBeenCalled();

  // The first opening already made one download call, so this turns false once the second download
  // starts: the caller leaves midway.
  const isCurrent = () => phone.transfer.downloadFile.mock.calls.length < 2;
  await openDocumentWith(phone, url, 'Diploma 1', { isCurrent });
  // Still the one call from the first opening: the second file was deleted, not shown.
  expect(phone.viewer.openDocumentFromLocalPath).toHaveBeenCalledOnce();
  expect(phone.files.deleteFile).toHaveBeenCalledOnce();
});
