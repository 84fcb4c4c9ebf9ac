import CancelIcon from '@mui/icons-material/Block';
import SaveIcon from '@mui/icons-material/DoneAll';
import EditIcon from '@mui/icons-material/EditOutlined';
import IconButton from '@mui/material/IconButton';
import { type ComponentProps, type ReactNode, use } from 'react';
import { byKey } from '../../../text/texts.ts';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import { HasWayBack } from '../../../ui/frames/wayBack.tsx';

interface EditableFrameProps extends ComponentProps<typeof PageFrame> {
  /** The beginning of the buttons' test ids, as in "…_edit_button" and "…_save_button". */
  name: string;
  isEditing: boolean;
  isValid: boolean;
  onEdit: () => unknown;
  onCancel: () => unknown;
  onSave: () => unknown;
  /** Further buttons. */
  actions?: ReactNode;
}

/** A page that shows a record, and on which it can be changed: then the way back gives its place to a way out of that. */
export function EditableFrame({ name, isEditing, isValid, onEdit, onCancel, onSave, actions, ...frame }: EditableFrameProps) {
  const hasWayBack = use(HasWayBack);
  return (
    <HasWayBack value={hasWayBack && !isEditing}>
      <PageFrame
        {...frame}
        leading={
          isEditing && (
            <IconButton color="error" aria-label={byKey('cancel')} data-testid={`${name}_cancel_button`} onClick={onCancel}>
              <CancelIcon />
            </IconButton>
          )
        }
        actions={
          <>
            {isEditing ? (
              <IconButton
                color={isValid ? 'success' : 'default'}
                aria-label={byKey('save')}
                data-testid={`${name}_save_button`}
                onClick={onSave}
              >
                <SaveIcon />
              </IconButton>
            ) : (
              <IconButton color="inherit" aria-label={byKey('edit')} data-testid={`${name}_edit_button`} onClick={onEdit}>
                <EditIcon />
              </IconButton>
            )}
            {actions}
          </>
        }
      />
    </HasWayBack>
  );
}
