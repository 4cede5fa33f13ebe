#include "game/engine/content_package.h"

#include <gtest/gtest.h>

#include "console/text.h"
#include "tests/folder.h"
#include "tests/package.h"

namespace tavrin {
namespace {

TEST(ContentPackage, ListsItsLooseAndPackedFiles) {
  const tests::UserFolder folder;
  ContentRecord record;
  record.device = console::kStorageDevice;
  record.type = console::ContentType::kAddition;
  console::CopyIfFits(record.file_name, sizeof record.file_name, "addition");
  folder.Write("additions/addition/files/content.pak",
               tests::PackageFile("data\\Moon.thm", "") + tests::PackageFile("Data\\b.txt", ""));
  folder.Write("additions/addition/files/data/Night.thm", "");
  folder.Write("additions/addition/files/data/boards/a_b.brd", "");

  const RefPtr<ContentPackage> package = new ContentPackage;
  package->SetDrive("Pack", &record);
  package->ListFiles();
  EXPECT_TRUE(package->opened);
  std::string names;
  for (const PathBuffer& name : package->file_names) names.append(name).append(" ");
  EXPECT_EQ(names, "data\\b.txt data\\boards\\a_b.brd data\\moon.thm data\\night.thm ");

  package->Close();
  console::CopyIfFits(record.file_name, sizeof record.file_name, "absent");
  package->SetDrive("Pack", &record);
  EXPECT_NE(package->Mount(), 0u);
  EXPECT_FALSE(package->opened);
}

}  // namespace
}  // namespace tavrin
