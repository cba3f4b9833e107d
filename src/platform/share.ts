import { documents } from './documents';

interface ShareRequest {
  /** In the documents folder. */
  path: string;
  type: string;
  title: string;
  message: string;
}

/** Hands a file to another program of the user's choice; a browser that cannot share saves it instead. */
export async function shareFile({ path, type, title, message }: ShareRequest): Promise<void> {
  const content = new Uint8Array(await documents.read(path));
  const file = new File([content], path.slice(path.lastIndexOf('/') + 1), { type });
  if (navigator.canShare?.({ files: [file] })) {
    return navigator.share({ files: [file], title, text: message });
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  URL.revokeObjectURL(link.href);
}
