import { documents } from './documents';

interface ShareRequest {
  /** The path in the documents folder. */
  path: string;
  type: string;
  title: string;
  message: string;
}

/** Shares a file with another program that the user chooses. Browsers that can't share download the file instead. */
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
