/*
 * Draws a project's files as a row of chips above one text field for the chosen file. It holds no
 * state: a tap and a keystroke both go to the parent, which hands back the new selection or
 * project. A dot on a chip marks a file whose text differs from the original.
 */
import type { PocketProject } from '@corvane/core/pocket/job'
import { textOf } from '@corvane/core/pocket/project/paths'
import { ScrollView, StyleSheet } from 'react-native'
import { Chip } from '../../controls/Chip'
import { Field } from '../../controls/inputs/Field'
import { isEdited } from '../project'
import { Section } from './parts'

interface EditorProps {
  project: PocketProject
  selected: string
  onSelect(path: string): void
  onChange(text: string): void
}

export function Editor({ project, selected, onSelect, onChange }: EditorProps) {
  // Object.keys makes a new array, so sorting in place does not touch the project.
  const paths = Object.keys(project.files).sort()
  return (
    <Section name="Edit">
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        style={styles.strip}
        contentContainerStyle={styles.chips}
      >
        {paths.map((path) => (
          <Chip
            key={path}
            label={isEdited(project, path) ? `${path} •` : path}
            selected={path === selected}
            onPress={() => onSelect(path)}
          />
        ))}
      </ScrollView>
      {/* A field for each file, so that an undo cannot bring another file's text. */}
      <Field
        key={selected}
        code
        multiline
        minHeight={220}
        maxHeight={380}
        name={`Source of ${selected}`}
        value={textOf(project.files, selected) ?? ''}
        onChangeText={onChange}
      />
    </Section>
  )
}

/**
 * The strip reaches 16 beyond the content on both sides and pads its chips by the same 16, so the
 * first chip lines up with the rest while scrolled chips run to the edge.
 */
const styles = StyleSheet.create({
  // Out to the screen's edges.
  strip: { marginHorizontal: -16 },
  chips: { gap: 8, paddingHorizontal: 16 },
})
